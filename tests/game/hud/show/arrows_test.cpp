/*
 * Turns one arrow through a row of angles and reads from the drawing whether it circles the middle
 * or is pinned to a side.
 */
#include "game/hud/show/arrows.h"

#include <gtest/gtest.h>

#include "tests/game/ui_kits/show/shown_kit.h"

namespace kav {
namespace {

TEST(SafeArrow, ClingsToAnEdgeWhileSafetyLiesBehind) {
  ShownKit shown;
  auto& arrow = shown.root.make<SafeArrow>(shown.kit);
  arrow.fill_parent();
  // The order of the rows matters, because the arrow remembers that it was pinned: 1.8 leaves it
  // free, 1.84 pins it, then 1.7 still holds it and 1.65 lets go. The last two rows are one
  // direction, a full turn apart.
  for (const auto& [angle, pinned, x] : {std::tuple{0.0, false, 960.0},
                                         {1.8, false, 960.0 + 128.0 * std::sin(1.8)},
                                         {1.84, true, 1920.0 - 84.0},
                                         {1.7, true, 1920.0 - 84.0},
                                         {1.65, false, 960.0 + 128.0 * std::sin(1.65)},
                                         {-2.5, true, 84.0},
                                         {engine::TAU - 2.5, true, 84.0}}) {
    arrow.point({.angle = angle});
    EXPECT_EQ(arrow.pinned(), pinned) << angle;
    EXPECT_NEAR(shown.drawn().center().x, x, 25.0) << angle;
  }
  arrow.point({.angle = -2.5, .edges = SafeArrowShown::Edges{.left = 300.0, .right = 1600.0, .y = 200.0}});
  EXPECT_NEAR(shown.drawn().center().x, 300.0, 25.0);
  arrow.point({.angle = 0.2, .top = 430.0});
  EXPECT_GT(shown.drawn().pos.y, 430.0) << "below a lesson's card";
}

}  // namespace
}  // namespace kav
