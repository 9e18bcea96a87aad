#include "engine/maths.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Maths, AnglesWrapIntoTheHalfOpenCircle) {
  for (const auto& [angle, wrapped] : {std::pair{0.5, 0.5}, {PI, -PI}, {-PI, -PI}, {3 * PI, -PI}, {PI + 1, 1 - PI}}) {
    EXPECT_NEAR(wrap_angle(angle), wrapped, 1e-12) << angle;
  }
  for (double angle = 1.0; angle < 1e300; angle *= -7.3) {
    EXPECT_GE(wrap_angle(angle), -PI) << angle;
    EXPECT_LT(wrap_angle(angle), PI) << angle;
  }
}

TEST(Maths, ClampTestsTheLowerBoundFirst) {
  EXPECT_EQ(clamp(5, 7, 3), 7);
  EXPECT_EQ(clamp(8, 7, 3), 3);
}

TEST(Maths, RealsBecomeWholeNumbersTowardZeroAndSaturate) {
  EXPECT_EQ(to_whole<int>(-2.9), -2);
  EXPECT_EQ(to_whole<int>(1e99), 2147483647);
  EXPECT_EQ(to_whole<int>(-1e99), -2147483647 - 1);
  EXPECT_EQ(to_whole<int>(std::nan(""), 7), 7);
  EXPECT_EQ(to_whole<int>(INF, 7), 7);
}

TEST(Maths, TheZeroVectorHasNoDirection) { EXPECT_EQ(normalized(Vec3(0.0f)), Vec3(0.0f)); }

}  // namespace
}  // namespace engine
