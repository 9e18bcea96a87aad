// Finds out what a straight line meets among the triangles of a body that never changes, from either side. Boxes
// around boxes around triangles: a line costs about a microsecond, however many there are.
#pragma once

#include <vector>

#include "engine/maths.h"

namespace engine {

class TriangleTree {
 public:
  using Triangle = std::array<Vec3, 3>;

  TriangleTree() = default;  // met by nothing
  explicit TriangleTree(std::vector<Triangle> triangles);

  // The share of the way from one point to the other that is free; 1 when nothing lies between them.
  float free_way(const Vec3& from, const Vec3& to) const;

 private:
  struct Box {
    Vec3 low{INFINITY}, high{-INFINITY};
    std::uint32_t first = 0, count = 0;  // of triangles; without any, its two parts are the next box and `second`
    std::uint32_t second = 0;
  };
  std::uint32_t build(std::size_t first, std::size_t last);

  std::vector<Triangle> _triangles;
  std::vector<Box> _boxes;
};

}  // namespace engine
