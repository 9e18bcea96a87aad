#include "game/world/show/prop_batches.h"

#include <map>

namespace kav {
namespace {

using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using Thing = PropBatches::Thing;

constexpr float LARGE_PATCH_M = 50.0f, PATCH_M = 100.0f;  // a small island is one patch
constexpr float TALLEST_M = 15.0f;

engine::Bounds bounds_of(std::span<const Thing> things) {
  Vec3 low(INFINITY), high(-INFINITY);
  for (const Thing& thing : things) {
    low = glm::min(low, Vec3(thing.transform[3]));
    high = glm::max(high, Vec3(thing.transform[3]));
  }
  return {(low + high) * 0.5f, glm::distance(low, high) * 0.5f + TALLEST_M};
}

// In an order in which the first so many always lie evenly among them all.
void spread(std::vector<Thing>& things) {
  constexpr double GOLDEN = 0.6180339887;
  std::vector<std::pair<double, std::size_t>> order;
  for (std::size_t i = 0; i < things.size(); ++i) order.push_back({std::fmod(GOLDEN * (i + 1), 1.0), i});
  std::sort(order.begin(), order.end());
  std::vector<Thing> sorted;
  for (const auto& [rank, i] : order) sorted.push_back(things[i]);
  things = std::move(sorted);
}

double size_of(const Thing& thing) { return glm::length(Vec3(thing.transform[0])); }

}  // namespace

// What programs know as shown_m: where a detail begins to come, is all there, begins to go, and is gone.
const PropBatches::Kind& PropBatches::define(Kind kind) {
  for (const Detail& detail : kind.details) {
    const Vec2 comes = detail.from > 0.0 ? Vec2(detail.from, (1.0 + CHANGE) * detail.from) : Vec2(-2.0f, -1.0f);
    if (detail.material) detail.material->params.set("shown_m", Vec4(comes, detail.to, (1.0 + CHANGE) * detail.to));
  }
  return _kinds.emplace_back(std::move(kind));
}

void PropBatches::add(const Kind& kind, const IslandInfo& island, std::span<const Thing> things) {
  std::map<std::pair<int, int>, std::vector<Thing>> patches;
  const float side = island.large ? LARGE_PATCH_M : PATCH_M;
  for (const Thing& thing : things) {
    const glm::ivec2 patch(glm::round((engine::flat(Vec3(thing.transform[3])) - island.pos) / side));
    patches[{patch.x, patch.y}].push_back(thing);
  }
  for (auto& [place, patch] : patches) {
    if (kind.thinned) spread(patch);
    add_patch(kind, patch, bounds_of(patch));
  }
}

void PropBatches::add_patch(const Kind& kind, std::span<const Thing> things, const engine::Bounds& bounds) {
  const auto [smallest, largest] = std::ranges::minmax(things, {}, size_of);
  for (std::size_t i = 0; i < kind.details.size(); ++i) {
    const Detail& detail = kind.details[i];
    auto& node = _parent.make<engine::InstancesNode>(kind.name, detail.mesh, detail.material);
    node.instances.assign(things.begin(), things.end());
    node.bounds = bounds;
    node.casts_shadow = detail.casts_shadow;
    _batches.push_back({&node, &kind, i, size_of(smallest), size_of(largest)});
    range(_batches.back());
  }
}

void PropBatches::set_reach(double factor) {
  if (factor == _reach) return;
  _reach = factor;
  for (const Batch& batch : _batches) range(batch);
}

void PropBatches::set_density(double share) {
  for (const Batch& batch : _batches) {
    if (batch.kind->thinned)
      batch.node->shown = static_cast<std::size_t>(std::ceil(share * batch.node->instances.size()));
  }
}

void PropBatches::simplify(bool on) {
  for (const Batch& batch : _batches) {
    const Detail& detail = batch.kind->details[batch.detail];
    if (detail.simple) batch.node->mesh = on ? detail.simple : detail.mesh;
  }
}

// With a material of their own, things come and go one by one, else the patch all at once.
void PropBatches::range(const Batch& batch) const {
  const Detail& detail = batch.kind->details[batch.detail];
  const double edge = batch.node->bounds.radius, from = detail.from * _reach, to = detail.to * _reach;
  if (detail.material) {
    batch.node->range_begin = detail.casts_shadow ? 0.0 : std::max(0.0, from * batch.smallest - edge);
    batch.node->range_end = edge + (1.0 + CHANGE) * to * batch.largest;
    batch.node->each_begin = static_cast<float>(detail.casts_shadow ? 0.0 : from);
    batch.node->each_end = static_cast<float>((1.0 + CHANGE) * to);
  } else {
    batch.node->range_begin = from > 0.0 ? edge + from : 0.0;
    batch.node->range_end = edge + to;
  }
}

}  // namespace kav
