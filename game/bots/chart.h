// The islands as a helmsman needs them: the way past them and the free water between them.
//
// Every question looks only at the islands near the ship and allocates nothing.
#pragma once

#include "game/bots/guild.h"
#include "game/world/island_grid.h"

namespace kav::bots {

class Chart {
 public:
  explicit Chart(const Guild& guild);

  // Where to steer for a goal: straight at it, or past the first island on the way. The brain remembers the side.
  engine::Vec2 way_to(const engine::Vec2& goal, Brain& b) const;
  // Ahead of the bow until the first shore; infinite when there is none within the horizon.
  double free_water(const Ship& ship, double horizon) const;
  bool has_room_to_turn(const Ship& ship, Side side) const;  // at full speed
  // Where to lie to reach a place on an island's shore.
  engine::Vec2 mooring(const Ship& ship, int island, const engine::Vec2& shore) const;
  const IslandCircle* nearest_island(const engine::Vec2& pos) const;  // nullptr: none in sight

 private:
  struct Obstacle {
    engine::Vec2 center;
    int island;
    double clearance;  // from the centre
  };
  std::optional<Obstacle> first_obstacle(const Ship& ship, const engine::Vec2& goal) const;

  const Guild& _guild;
  const IslandGrid _islands;
};

}  // namespace kav::bots
