// The islands of one match: made from a seed alike on every machine, then only asked.
//
// The questions about a place look at the islands near it and allocate nothing. A place that is not a finite
// number lies on the open sea.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/random.h"
#include "game/rules/kav_config.h"
#include "game/world/island.h"
#include "game/world/island_grid.h"
#include "game/world/world_gen.h"

namespace kav {

struct SpawnPoint {
  engine::Vec2 pos{0.0f};
  double yaw = 0.0;
};

class World {
 public:
  // Builds the whole map. The generator is the world's own.
  World(Mode mode, engine::Random rng);
  // A sea laid out by hand; WorldMap{} has no islands.
  explicit World(WorldMap map);

  Mode mode() const { return _map.mode; }
  double radius() const { return _map.radius; }  // of the map, a disc about the origin
  const std::vector<IslandInfo>& islands() const { return _map.islands; }
  const std::vector<LootAnchor>& loot_anchors() const { return _map.anchors; }
  const std::vector<SeaLane>& lanes() const { return _map.lanes; }
  std::uint32_t props_seed() const { return _map.props_seed; }

  // The push that moves a circle out of every island it overlaps; zero when it is free. Circles of more than
  // 40 m are compared with every island.
  engine::Vec2 collide_circle(const engine::Vec2& pos, double r) const;
  int island_at(const engine::Vec2& pos, double margin = 0.0) const;  // −1: none. Margins up to 40 m
  double height_at(const engine::Vec2& pos) const;                    // of the ground; −8 off the islands
  double water_share(const engine::Vec2& pos, double r) const;        // of a disc, as a hundred places in it tell

  // Places clear of the islands and far from each other, looking about toward the middle.
  std::vector<SpawnPoint> spawn_points(int count, engine::Random& rng) const;

  // What client and server compare.
  std::uint32_t digest() const;

 private:
  engine::Vec2 roomiest_spot(const std::vector<SpawnPoint>& taken, engine::Random& rng) const;
  std::optional<engine::Vec2> clear_spot(engine::Random& rng) const;

  WorldMap _map;
  IslandGrid _grid;
};

}  // namespace kav
