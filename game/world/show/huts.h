// Where huts stand: those in which caches lie, and the villages of the harbour.
#pragma once

#include <vector>

#include "game/world/kav_world.h"

namespace kav {

// Whether a cache is drawn as a chest; the others are huts.
bool cache_has_chest(Mode mode, CacheKind kind, int anchor_index);

struct Hut {
  int island;
  engine::Vec2 pos, facing;  // `facing` is a unit vector, out to sea
  bool has_cache;            // and is drawn with it
};
std::vector<Hut> find_huts(const World& world);

// So that none of its posts hangs in the air.
double hut_height(const World& world, const engine::Vec2& pos);

}  // namespace kav
