// Where on the lesson sea there is room for a ship, or to sail to.
#pragma once

#include "game/naval/kav_sim.h"
#include "game/world/kav_world.h"

namespace kav {

// A place as a ship's crew names it.
engine::Vec2 beside(const Ship& ship, double to_starboard, double astern);

// How far the player's eye is behind his ship: the longer the hull, the farther.
double eye_behind(int level);

// Of one try after the other: none, and then ever more to either side.
constexpr double swing(int attempt, double step) { return (attempt % 2 == 1 ? step : -step) * ((attempt + 1) / 2); }

class OpenWater {
 public:
  OpenWater(const World& world, const Sim& sim) : _world(world), _sim(sim) {}

  // No island lies within `clear`, and no ship near but the one for which a place is sought.
  bool is_open(const engine::Vec2& pos, double clear, const Ship* mover = nullptr) const;
  bool is_in_sight(const engine::Vec2& from, const engine::Vec2& to) const;  // no island between them
  // About so far away and that way, open and in sight. Where there is no such place, just so far and that way.
  engine::Vec2 spot(const engine::Vec2& from, const engine::Vec2& way, double distance, double clear,
                    const Ship* mover = nullptr) const;
  // Where two targets for the guns lie best, one on each side: in their arcs, and yet in the picture of a player who
  // looks ahead. Where a shore leaves no room for that, they lie as if he had turned away from it, as little as will
  // do.
  struct Targets {
    engine::Vec2 port, starboard;
  };
  Targets targets_beside(const Ship& gunner) const;

 private:
  std::optional<engine::Vec2> search_arc(const Ship& gunner, const engine::Vec2& heading, Side side) const;

  const World& _world;
  const Sim& _sim;
};

}  // namespace kav
