/*
 * Sorts triangles into a binary tree of boxes and asks it how far a line gets before it meets one.
 * Building reorders the triangles so that each leaf owns a run of them, and stores the boxes
 * parents first, in one list. A query walks that list with a small stack of its own, and each hit
 * shortens the line, which rules out the boxes that lie further off.
 */
#include "engine/show/triangle_tree.h"

#include <algorithm>

#include "engine/fixed_list.h"

namespace engine {
namespace {

constexpr std::size_t LEAF = 6;

Vec3 middle(const TriangleTree::Triangle& t) { return (t[0] + t[1] + t[2]) / 3.0f; }

// Where a line enters a box, in shares of its way; infinite when it misses.
float entry(const Vec3& low, const Vec3& high, const Vec3& from, const Vec3& per_way, float limit) {
  const Vec3 a = (low - from) * per_way, b = (high - from) * per_way;
  const Vec3 near = glm::min(a, b), far = glm::max(a, b);
  // `limit` is the nearest hit so far, so a box that begins behind it counts as missed.
  const float in = std::max({near.x, near.y, near.z, 0.0f}), out = std::min({far.x, far.y, far.z, limit});
  return in <= out ? in : INFINITY;
}

float meeting(const TriangleTree::Triangle& t, const Vec3& from, const Vec3& way) {
  const Vec3 side = t[1] - t[0], other = t[2] - t[0], across = glm::cross(way, other);
  const float size = glm::dot(side, across);
  // The line runs along the triangle's plane, or the triangle has no area. Otherwise the sign of
  // `size` doesn't matter, so both sides are met.
  if (std::abs(size) < 1e-9f) return INFINITY;
  const Vec3 off = from - t[0], turned = glm::cross(off, side);
  const float u = glm::dot(off, across) / size, v = glm::dot(way, turned) / size;
  const float at = glm::dot(other, turned) / size;
  return u >= 0.0f && v >= 0.0f && u + v <= 1.0f && at >= 0.0f ? at : INFINITY;
}

}  // namespace

TriangleTree::TriangleTree(std::vector<Triangle> triangles) : _triangles(std::move(triangles)) {
  if (!_triangles.empty()) build(0, _triangles.size());
}

std::uint32_t TriangleTree::build(std::size_t first, std::size_t last) {
  const auto index = static_cast<std::uint32_t>(_boxes.size());
  Box box;
  for (std::size_t i = first; i < last; ++i) {
    for (const Vec3& corner : _triangles[i]) {
      box.low = glm::min(box.low, corner);
      box.high = glm::max(box.high, corner);
    }
  }
  _boxes.push_back(box);
  if (last - first <= LEAF) {
    _boxes[index].first = static_cast<std::uint32_t>(first);
    _boxes[index].count = static_cast<std::uint32_t>(last - first);
    return index;
  }
  const Vec3 size = box.high - box.low;
  const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
  const auto at = [&](std::size_t i) { return _triangles.begin() + static_cast<std::ptrdiff_t>(i); };
  const std::size_t half = (first + last) / 2;
  // Splits by count, not by place, so neither half is empty even if all middles coincide: 7
  // triangles become 3 and 4.
  std::nth_element(at(first), at(half), at(last),
                   [&](const Triangle& a, const Triangle& b) { return middle(a)[axis] < middle(b)[axis]; });
  // The first half's box lands right behind this one, at index + 1, which free_way() relies on.
  build(first, half);
  const std::uint32_t second = build(half, last);
  _boxes[index].second = second;
  return index;
}

float TriangleTree::free_way(const Vec3& from, const Vec3& to) const {
  // Each level leaves at most one box waiting, and halving keeps the levels few.
  constexpr std::size_t DEEPEST = 40;
  const Vec3 way = to - from, per_way = 1.0f / way;
  float free = 1.0f;
  FixedList<std::uint32_t, DEEPEST> waiting;
  if (!_boxes.empty()) waiting.push_back(0);
  while (!waiting.empty()) {
    const std::uint32_t index = waiting.back();
    waiting.pop_back();
    const Box& box = _boxes[index];
    if (entry(box.low, box.high, from, per_way, free) == INFINITY) continue;
    for (std::uint32_t i = box.first; i < box.first + box.count; ++i) {
      free = std::min(free, meeting(_triangles[i], from, way));
    }
    if (box.count > 0) continue;
    waiting.push_back(box.second);
    waiting.push_back(index + 1);
  }
  return free;
}

}  // namespace engine
