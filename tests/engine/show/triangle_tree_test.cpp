#include "engine/show/triangle_tree.h"

#include <gtest/gtest.h>

#include "engine/random.h"

namespace engine {
namespace {

TEST(TriangleTree, FindsWhatLiesFirstOnTheWay) {
  Random rng(5);
  const auto anywhere = [&](double reach) {
    return Vec3(rng.real(-reach, reach), rng.real(-reach, reach), rng.real(-reach, reach));
  };
  std::vector<TriangleTree::Triangle> triangles;
  for (int i = 0; i < 300; ++i) {
    const Vec3 at = anywhere(10.0);
    triangles.push_back({at, at + anywhere(2.0), at + anywhere(2.0)});
  }
  const TriangleTree all(triangles);
  int met = 0;
  for (int i = 0; i < 400; ++i) {
    const Vec3 from = anywhere(14.0), to = anywhere(14.0);
    float nearest = 1.0f;
    for (const auto& one : triangles) nearest = std::min(nearest, TriangleTree({one}).free_way(from, to));
    EXPECT_EQ(all.free_way(from, to), nearest);
    met += nearest < 1.0f ? 1 : 0;
  }
  EXPECT_GT(met, 100);
  EXPECT_LT(met, 390);
}

TEST(TriangleTree, IsMetFromBothSidesAndNotBeyondTheGoal) {
  const TriangleTree wall({{Vec3(-1, -1, 0), Vec3(1, -1, 0), Vec3(0, 2, 0)}});
  EXPECT_FLOAT_EQ(wall.free_way({0, 0, -1}, {0, 0, 3}), 0.25f);
  EXPECT_FLOAT_EQ(wall.free_way({0, 0, 3}, {0, 0, -1}), 0.75f);
  EXPECT_EQ(wall.free_way({0, 0, -3}, {0, 0, -1}), 1.0f);
  EXPECT_EQ(wall.free_way({5, 0, -3}, {5, 0, 3}), 1.0f);
  EXPECT_EQ(TriangleTree().free_way({0, 0, -3}, {0, 0, 3}), 1.0f);
}

}  // namespace
}  // namespace engine
