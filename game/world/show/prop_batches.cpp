#include "game/world/show/prop_batches.h"

#include <map>

namespace kav {
namespace {

using engine::Vec2;
using engine::Vec3;

constexpr float PATCH_M = 160.0f;  // a small island is one patch
constexpr float TALLEST_M = 15.0f;

engine::Bounds bounds_of(std::span<const PropBatches::Thing> things) {
  Vec3 low(INFINITY), high(-INFINITY);
  for (const PropBatches::Thing& thing : things) {
    low = glm::min(low, Vec3(thing.transform[3]));
    high = glm::max(high, Vec3(thing.transform[3]));
  }
  return {(low + high) * 0.5f, glm::distance(low, high) * 0.5f + TALLEST_M};
}

}  // namespace

void PropBatches::add(const std::string& name, const IslandInfo& island, std::span<const Thing> things,
                      std::span<const Detail> details) {
  std::map<std::pair<int, int>, std::vector<Thing>> patches;
  for (const Thing& thing : things) {
    const glm::ivec2 patch(glm::round((engine::flat(Vec3(thing.transform[3])) - island.pos) / PATCH_M));
    patches[{patch.x, patch.y}].push_back(thing);
  }
  for (const auto& [place, patch] : patches) {
    const engine::Bounds bounds = bounds_of(patch);
    for (const Detail& detail : details) {
      auto& node = _parent.make<engine::InstancesNode>(name, detail.mesh, detail.material);
      node.instances = patch;
      node.bounds = bounds;
      node.casts_shadow = detail.casts_shadow;
      _batches.push_back({&node, detail.from, detail.to});
      range(_batches.back());
    }
  }
}

void PropBatches::set_reach(double factor) {
  if (factor == _reach) return;
  _reach = factor;
  for (const Batch& batch : _batches) range(batch);
}

void PropBatches::range(const Batch& batch) const {
  const double edge = batch.node->bounds.radius;
  batch.node->range_begin = batch.from > 0.0 ? edge + batch.from * _reach : 0.0;
  batch.node->range_end = edge + batch.to * _reach;
}

}  // namespace kav
