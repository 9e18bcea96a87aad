#include "game/world/show/prop_batches.h"

#include <map>

namespace kav {
namespace {

using engine::Vec2;
using engine::Vec3;

constexpr float PATCH_M = 100.0f;  // a small island is one patch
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
  for (const auto& [place, patch] : patches) add_patch(name, patch, bounds_of(patch), details);
}

void PropBatches::add_patch(const std::string& name, std::span<const Thing> things, const engine::Bounds& bounds,
                            std::span<const Detail> details) {
  for (const Detail& detail : details) {
    auto& node = _parent.make<engine::InstancesNode>(name, detail.mesh, detail.material);
    node.instances.assign(things.begin(), things.end());
    node.bounds = bounds;
    node.casts_shadow = detail.casts_shadow;
    _batches.push_back({&node, detail});
    range(_batches.back());
  }
}

void PropBatches::set_reach(double factor) {
  if (factor == _reach) return;
  _reach = factor;
  for (const Batch& batch : _batches) range(batch);
}

void PropBatches::simplify(bool on) {
  if (on == _simple) return;
  _simple = on;
  for (const auto& [node, detail] : _batches) {
    if (detail.simple) node->mesh = on ? detail.simple : detail.mesh;
  }
}

void PropBatches::range(const Batch& batch) const {
  const double edge = batch.node->bounds.radius;
  batch.node->range_begin = batch.detail.from > 0.0 ? edge + batch.detail.from * _reach : 0.0;
  batch.node->range_end = edge + batch.detail.to * _reach;
}

}  // namespace kav
