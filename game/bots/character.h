// What kind of captain a bot is. Drawn once, when it takes over a ship.
#pragma once

#include <array>

#include "engine/random.h"

namespace kav::bots {

struct Tuning;

enum class Personality { LOOTER, HUNTER, COWARD, BALANCED };  // in the order of BOT.personalities

template <class T>
using ByPersonality = engine::ByKind<Personality, T>;

// Ratios compare another ship's power with the captain's own.
struct Character {
  Personality personality = Personality::BALANCED;
  double skill = 0.5;  // 0 to 1
  double aim_error_deg = 2.0;
  double reaction_s = 0.6;  // before the captain takes notice of a ship or answers an attack
  double greed = 0.5;       // 0 to 1: for loot, and for how long to stay for it when the storm comes
  double hunt_r = 500.0, flee_r = 400.0;
  double hunt_ratio = 0.8;    // ships up to this strong are prey
  double flee_ratio = 1.25;   // stronger ones are feared
  bool passive = false;       // attacks nobody and only answers fire
  bool always_hunts = false;  // by a schedule of its own, and never gives up a chase
};

Character draw_character(const Tuning& tuning, engine::Random& rng);
Character draw_practice_bot(engine::Random& rng);
Character practice_hunter();  // sails the player's own ship in a practice match

}  // namespace kav::bots
