// The islands of one match: made from a seed alike on every machine, then only asked.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/exact.h"
#include "engine/random.h"
#include "game/core/kav_config.h"

namespace kav {

struct IslandInfo {
  engine::Vec2 pos{0.0f};
  double radius = 0.0;
  bool large = false;
  std::string name;
  std::vector<engine::Vec2> outline;  // on the shore, from +x toward +z
  int index = 0;
};

// Where a cache stands.
struct LootAnchor {
  engine::Vec3 pos{0.0f};
  CacheKind kind = CacheKind::CHEST;
  int island = 0;
  LootTable table = LootTable::SMALL;
  int index = 0;
  engine::Vec2 facing{0.0f};  // out to sea
};

struct SeaLane {
  engine::Vec2 point{0.0f}, direction{0.0f};
};

struct SpawnPoint {
  engine::Vec2 pos{0.0f};
  double yaw = 0.0;
};

class World {
 public:
  // Builds the whole map. The generator is the world's own.
  World(Mode mode, engine::Random rng);

  double radius() const;  // of the map, a disc about the origin
  const std::vector<IslandInfo>& islands() const;
  const std::vector<LootAnchor>& loot_anchors() const;

  // The push that moves a circle out of every island it overlaps; zero when it is free.
  engine::Vec2 collide_circle(const engine::Vec2& pos, double r) const;
  int island_at(const engine::Vec2& pos, double margin = 0.0) const;  // −1: none
  double height_at(const engine::Vec2& pos) const;                    // of the ground; −8 off the islands
  std::vector<SpawnPoint> spawn_points(int count, engine::Random& rng) const;

  // What client and server compare.
  std::uint32_t digest() const;
};

}  // namespace kav
