// What happens in a match, told once, as facts.
//
// Every module of a match is handed its one MatchEvents and fires what it does. Pictures, sounds, readouts, vibration
// and a server's record listen, and decide for themselves what a fact looks or sounds like. On a client that only
// sees a match, what arrives from the server fires the same signals.
//
// Listeners are called at once, in the order in which they connected, inside the step in which it happens; ships and
// the like that an event refers to are good for the length of the call.
#pragma once

#include <span>

#include "engine/signal.h"
#include "game/rules/kav_rules.h"

namespace kav {

class Ship;
struct Battle;
struct LootEntity;
struct Projectile;

// --- ships ------------------------------------------------------------------------------------------------
struct Elimination {
  Ship& victim;
  Ship* killer;  // none: nobody's doing
  Cause how;
  int place;
};
// One ship's part of a blow.
struct Impact {
  Ship& ship;
  Ship* other;  // none: an island
  double speed = 0.0, damage = 0.0;
  engine::Vec3 pos{0.0f};
};
struct Looted {
  Ship& ship;
  Source source;
  std::span<const ItemRecord> items;
  std::span<const LootResult> results;  // one for each item
};
struct Upgrade {
  Ship& ship;
  ItemRecord item;
  LevelChange change;
};
struct ShieldChange {
  Ship& ship;
  double from = 0.0, to = 0.0, max = 0.0;
};
struct SupplyRefusal {
  Ship& ship;
  SupplyAction action;
  std::optional<Supply> kind;
  Refusal why;
};

// --- weapons ----------------------------------------------------------------------------------------------
struct Broadside {
  Ship& ship;
  Side side;
  int shots;
};
// A ball or a harpoon leaves its muzzle.
struct Shot {
  Ship& ship;
  SlotKey slot;
  const Projectile& projectile;  // where it starts and how fast
  engine::Vec3 direction{0.0f};
};
// A ball or a harpoon strikes a ship. Of a ball's damage the shield took one part and the hull the other.
struct Hit {
  Ship& target;
  Ship* attacker;  // none when it is gone
  const Projectile& projectile;
  engine::Vec3 pos{0.0f}, normal{0.0f};  // out of the hull
  double damage = 0.0, shield = 0.0, hull = 0.0;
};
// It falls into the sea.
struct Splash {
  const Projectile& projectile;
  engine::Vec3 pos{0.0f};  // on the flat sea; the waves are the listener's
};
struct LineCut {
  Ship& victim;
  Ship& attacker;
  engine::Vec3 pos{0.0f};  // where it held the victim
};
struct ReelStall {
  Ship& attacker;
  Ship& victim;
  double seconds = 0.0;  // until it reels on
};

// --- the storm --------------------------------------------------------------------------------------------
struct PhaseNews {
  int index = 0;
  engine::Vec2 next_center{0.0f};
  double next_radius = 0.0, wait_s = 0.0, shrink_s = 0.0;
};

struct MatchEvents {
  engine::Signal<const Elimination&> eliminated;
  engine::Signal<Ship&> match_won;
  engine::Signal<const Looted&> looted;
  engine::Signal<Ship&, int> leveled_up;  // once for each level gained
  engine::Signal<const Upgrade&> upgraded;
  engine::Signal<const Impact&> collided;
  engine::Signal<const ShieldChange&> shield_changed;
  engine::Signal<Ship&> shield_broke;
  engine::Signal<Ship&, Supply, UsePhase> supply_used;
  engine::Signal<const SupplyRefusal&> supply_refused;

  engine::Signal<const Broadside&> fired;  // ordered; its shots follow one by one
  engine::Signal<Ship&> harpoon_fired;
  engine::Signal<const Shot&> projectile_spawned;
  engine::Signal<const Hit&> ship_hit;     // by a ball
  engine::Signal<const Hit&> harpoon_hit;  // before the line stands
  engine::Signal<const Splash&> splashed;
  engine::Signal<Ship&> harpoon_missed;
  engine::Signal<const Hit&> lobby_hit;    // in a harbour, where nothing does damage
  engine::Signal<Ship&, Ship&> harpooned;  // victim, attacker; the line stands
  engine::Signal<const LineCut&> line_cut;
  engine::Signal<const ReelStall&> reel_stalled;
  engine::Signal<Ship&, Ship&> boarding_started;  // attacker, defender

  engine::Signal<const Battle&> battle_started;
  engine::Signal<const Battle&> battle_round;    // of battles that take time
  engine::Signal<Ship&, Ship&> battle_finished;  // winner, loser

  engine::Signal<const LootEntity&> entity_spawned;
  engine::Signal<const LootEntity&, Ship*> entity_looted;  // no longer in the store; a replica may not know the ship
  engine::Signal<Ship&, double> loot_progress;             // 1 when it is done, 0 when it is broken off
  engine::Signal<const LootEntity&, Ship&> supply_full;    // a ship touches a supply that it has no room for

  engine::Signal<const PhaseNews&> phase_changed;
  engine::Signal<bool> closing;  // true when the circle begins to shrink, false when it stops
};

}  // namespace kav
