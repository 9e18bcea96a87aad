#include "game/world/show/clearings.h"

namespace kav {
namespace {

constexpr float LENGTH_M = 14.0f;
constexpr double HALF_WIDTH_M = 3.0;

}  // namespace

Clearings::Clearings(const World& world, std::span<const Hut> huts) : _strips(world.islands().size()) {
  for (const LootAnchor& anchor : world.loot_anchors()) {
    _strips[anchor.island].push_back({engine::flat(anchor.pos), anchor.facing});
  }
  for (const Hut& hut : huts) {
    if (!hut.has_cache) _strips[hut.island].push_back({hut.pos, hut.facing});
  }
}

bool Clearings::allow(const IslandInfo& island, const engine::Vec2& pos, double radius) const {
  return std::ranges::none_of(_strips[island.index], [&](const Strip& strip) {
    const float along = engine::clamp(glm::dot(pos - strip.from, strip.way), 0.0f, LENGTH_M);
    return engine::distance(pos, strip.from + strip.way * along) < radius + HALF_WIDTH_M;
  });
}

}  // namespace kav
