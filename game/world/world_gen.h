// The map of one match and how it is made: sea lanes, islands, and the places where caches stand.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/random.h"
#include "game/rules/kav_config.h"
#include "game/world/island.h"

namespace kav {

// The harbour's ships lie in rings about its middle. The nearest island begins this much beyond the last ring.
inline constexpr std::array<double, 2> HARBOUR_RINGS{400.0, 650.0};
inline constexpr double HARBOUR_CLEAR = 75.0;

// Where a cache stands.
struct LootAnchor {
  engine::Vec3 pos{0.0f};
  CacheKind kind = CacheKind::CHEST;
  int island = 0;
  LootTable table = LootTable::SMALL;
  int index = 0;
  engine::Vec2 facing{0.0f};  // out to sea
};

// A straight strip of sea across the whole map, which islands leave free where they can.
struct SeaLane {
  engine::Vec2 point{0.0f}, direction{0.0f};  // its middle, and one of its two ways
  engine::Vec2 from{0.0f}, to{0.0f};          // where it meets the rim of the map
};

struct WorldMap {
  Mode mode = Mode::PRACTICE;
  double radius = 900.0;
  std::vector<SeaLane> lanes;
  std::vector<IslandInfo> islands;
  std::vector<LootAnchor> anchors;  // island by island
  std::uint32_t props_seed = 0;     // for what is scattered over the islands when they are drawn
};

// The same map for the same mode and generator, on every machine. An island that finds no room is left out
// with a line in the log. Takes a few milliseconds.
WorldMap generate_map(Mode mode, engine::Random rng);

}  // namespace kav
