// What one captain remembers and intends. Times are on the bots' clock, in seconds.
#pragma once

#include "engine/fixed_list.h"
#include "game/bots/character.h"
#include "game/naval/kav_ship.h"

namespace kav::bots {

enum class Activity { WANDER, LOOT, CRATE, HUNT, FLEE, ROTATE, ROAM, CAMP, BOARD, REEL, HARPOONED };

// What to do about an enemy's harpoon line.
enum class Choice { NONE, CUT, SHOOT, FLEE, BOARD };

constexpr double LONG_AGO = -999.0;
constexpr double FAR_AWAY = 1e9;

// Where the helm steers until the next decision.
struct Course {
  engine::Vec2 goal{0.0f};
  engine::Vec2 steer_to{0.0f};  // the goal, or a point beside an island in the way
  bool has_goal = false;
  bool stops = false;  // at the goal, else the ship sails through it
  double stop_r = 0.0;
  int throttle = 3;
  // From the look ahead: how fast the water allows, and a rudder to dodge a ship.
  int throttle_limit = 3;
  double dodge = 0.0;
};

// Whether the ship gets along as its speed promises.
struct Progress {
  engine::Vec2 last{0.0f};
  double clock = 0.0, promised_m = 0.0, made_m = 0.0;
};

// Whom the captain may attack at this hour.
struct Licence {
  bool any = false;
  bool late = false, duel = false, skirmish = false;
  bool final_hunt = false;  // everybody, wherever he is
  bool late_fight = false;  // the last circle closes: prey in range is worth staying in the storm for
  double radius = 0.0;
  double ratio = 0.0;       // of the prey's power to the own one
  double fair_ratio = 0.0;  // the same without what a late hour adds
  int max_level = 4;
};

struct Ignored {
  int loot = 0;
  double until = 0.0;
};

struct Brain {
  Brain(Ship& its_ship, const Character& its_character) : ship(its_ship), character(its_character) {}

  Ship& ship;
  const Character character;
  Activity activity = Activity::LOOT;
  Course course;
  double decide_in = 0.0;

  // The helm.
  Progress progress;
  double unstick_s = 0.0;  // left of backing out; 0: under way
  double unstick_rudder = 1.0;
  int passing_island = -1;  // −1: none
  double passing_side = 0.0;

  // Fights.
  Licence licence;
  Ship* target = nullptr;                        // fought, fled from or reeled in
  double nearest_m = FAR_AWAY, nearer_at = 0.0;  // the chase's progress
  bool boards = false;                           // the hunt is meant to end on deck
  double flee_until = 0.0;
  double skirmish_rest_until = 0.0, duel_rest_until = 0.0, rest_until = 0.0;

  // Attacks.
  Ship* attacker = nullptr;     // the last one
  double attack_at = LONG_AGO;  // from when on it counts
  double hit_at = LONG_AGO;     // the last hit

  // Harpoon lines.
  Choice choice = Choice::NONE;
  double choose_at = 0.0;
  Ship* reeled = nullptr;  // the last prey held
  double reeled_at = LONG_AGO, bite_at = LONG_AGO;

  // Supplies.
  double use_at = LONG_AGO;
  bool use_was_calm = false;
  double in_range_at = LONG_AGO;

  // Loot. Entities have ids from 1.
  int loot = 0;
  double rescan_in = 0.0, waited_s = 0.0, beside_s = 0.0;
  int crates_taken = 0;
  engine::FixedList<Ignored, 8> ignored;

  // Idling.
  engine::Vec2 idle_point{0.0f};
  double idle_r = 0.0;  // of the way round it, in a camp
  double idle_s = 0.0;  // left at this point
  int camp = -1;        // island; −1: none
};

}  // namespace kav::bots
