// What happens in a match, told once, as facts.
//
// Every module of a match is handed its one MatchEvents and fires what it does. Pictures, sounds, readouts, vibration
// and a server's record listen, and decide for themselves what a fact looks or sounds like. On a client that only
// sees a match, what arrives from the server fires the same signals.
//
// Listeners are called at once, in the order in which they connected, inside the step in which it happens. What an
// event refers to (ships, a line, a battle) is good for the length of the call, and already as the event leaves it.
// What goes on for a while, like a reel that runs, is no event: its module tells how it stands.
#pragma once

#include <span>

#include "engine/signal.h"
#include "game/rules/kav_rules.h"

namespace kav {

class Ship;
class Storm;
struct Battle;
struct HarpoonLine;
struct LootEntity;
struct Projectile;

// --- ships ------------------------------------------------------------------------------------------------
struct Elimination {
  Ship& victim;
  Ship* killer;  // none: nobody's doing
  Cause how;
  int place;
};
// One ship's part of a blow. Two ships that meet are told one by one, with the same speed and place.
struct Impact {
  Ship& ship;
  Ship* other;                       // none: an island
  double speed = 0.0, damage = 0.0;  // closing speed in m/s, and the ship's own damage
  engine::Vec3 pos{0.0f};
};
struct Looted {
  Ship& ship;
  Source source;
  std::span<const ItemRecord> items;
  std::span<const LootResult> results;  // one for each item; none for a ship that has sunk
};
struct Upgrade {
  Ship& ship;
  ItemRecord item;
  LevelChange change;
};
struct SupplyRefusal {
  Ship& ship;
  SupplyAction action;
  std::optional<Supply> kind;  // none: nothing aboard serves for it
  Refusal why;
};

// --- weapons ----------------------------------------------------------------------------------------------
struct Broadside {
  Ship& ship;
  Side side;
  int shots;
};
// A ball or a harpoon leaves its muzzle: there it is, and so it flies.
struct Shot {
  Ship& ship;
  SlotKey slot;
  const Projectile& projectile;
};
// A ball or a harpoon strikes a ship. Of a ball's damage the shield takes one part and the hull another; what is more
// than the hull has left is lost.
struct Hit {
  Ship& target;
  Ship* attacker;                        // none when it is gone
  engine::Vec3 pos{0.0f}, normal{0.0f};  // out of the hull
  int level = 1;                         // of the weapon
  int projectile = -1;                   // its id
  double damage = 0.0, shield = 0.0, hull = 0.0;
};
struct Splash {
  const Projectile& projectile;
  engine::Vec3 pos;  // on the flat sea; the waves are the listener's
};
struct Harpooned {
  Ship& victim;
  Ship& attacker;
  const HarpoonLine& line;   // that now holds it
  engine::Vec3 pos, normal;  // out of the hull
};
struct LineCut {
  Ship& victim;
  Ship& attacker;
  const HarpoonLine& line;  // that held it
  engine::Vec3 pos;         // where it did
};
struct ReelStall {
  Ship& attacker;
  Ship& victim;
  double seconds;  // until it reels on
};

struct MatchEvents {
  engine::Signal<const Elimination&> eliminated;
  engine::Signal<Ship&> match_won;
  engine::Signal<const Impact&> collided;

  // One load, in this order.
  engine::Signal<const Upgrade&> upgraded;
  engine::Signal<Ship&, int> leveled_up;  // once for each level gained
  engine::Signal<const Looted&> looted;

  // A hit is told after what it did to the shield.
  engine::Signal<Ship&, double> shield_changed;  // it or its maximum; and what it was
  engine::Signal<Ship&> shield_broke;
  engine::Signal<const Hit&> ship_hit;   // by a ball
  engine::Signal<const Hit&> lobby_hit;  // by one that does nothing: in a harbour, or to a harmless ship

  engine::Signal<Ship&, const SupplyUseResult&> supply_used;  // started, done or cancelled
  engine::Signal<const SupplyRefusal&> supply_refused;

  engine::Signal<const Broadside&> fired;  // ordered: its shots follow one by one
  engine::Signal<const Shot&> projectile_spawned;
  engine::Signal<const Splash&> splashed;

  engine::Signal<const Harpooned&> harpooned;
  engine::Signal<const Hit&> harpoon_glanced;  // off a ship that fights on deck, or whose captor does
  engine::Signal<Ship&> harpoon_missed;        // sea or ship: its launcher has to be loaded again
  engine::Signal<const LineCut&> line_cut;     // by the crew that it held; lines that end otherwise are just gone
  engine::Signal<const ReelStall&> reel_stalled;

  engine::Signal<const Battle&> battle_started;
  engine::Signal<Ship&, Ship&> boarding_started;  // attacker, defender: their battle came of a harpoon line
  engine::Signal<const Battle&> battle_round;     // of battles that take time
  engine::Signal<Ship&, Ship&> battle_finished;   // winner, loser

  engine::Signal<const LootEntity&> entity_spawned;
  engine::Signal<const LootEntity&, Ship*> entity_looted;  // no longer in the store; a replica may not know the ship
  engine::Signal<Ship&, double> loot_progress;             // 1 when it is done, 0 when it is broken off
  engine::Signal<const LootEntity&, Ship&> supply_full;    // a ship touches a supply that it has no room for

  engine::Signal<const Storm&> phase_changed;
  engine::Signal<bool> closing;          // true when the circle begins to shrink, false when it stops
  engine::Signal<Ship&, int> crew_lost;  // to the storm, and how many crewmates are left; a deck battle tells its own
};

}  // namespace kav
