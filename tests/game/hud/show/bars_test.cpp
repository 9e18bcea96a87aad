/*
 * Checks the bars by the triangles they draw: each part has a colour of its own, so the extent of
 * that colour tells how long the part is.
 */
#include "game/hud/show/bars.h"

#include <gtest/gtest.h>

#include "tests/game/ui_kits/show/shown_kit.h"

namespace kav {
namespace {

using engine::Rect, engine::Vec2;

// Around all triangles of one colour.
double width_of(const engine::CanvasList& list, const engine::Color& color) {
  const engine::CanvasList::Paint paint(color);
  float from = 1e9f, to = -1e9f;
  for (const auto& vertex : list.vertices) {
    if (vertex.paint != paint) continue;
    from = std::min(from, vertex.pos.x);
    to = std::max(to, vertex.pos.x);
  }
  // Without a vertex of that colour the difference is hugely negative, and the result is 0.
  return std::max(0.0f, to - from);
}

TEST(Bars, AreDrawnAnewOnlyWhenTheEyeCanTell) {
  ShownKit shown;
  auto& bar = shown.root.make<HullBar>(shown.kit);
  EXPECT_TRUE(bar.show({.frac = 0.5}));
  // A change of 0.0003 is passed over, while 0.003 and, further down, the last thousandth up to
  // 1.0 are drawn.
  EXPECT_FALSE(bar.show({.frac = 0.5003}));
  EXPECT_TRUE(bar.show({.frac = 0.503}));
  EXPECT_TRUE(bar.show({.frac = 0.0001}));
  EXPECT_GT(bar.shown().frac, 0.0) << "a ship that floats has a hull";
  EXPECT_TRUE(bar.show({.frac = 0.999}));
  EXPECT_TRUE(bar.show({.frac = 1.0}));
}

TEST(HullBar, ShowsTheLossTheSupplyAndALittleHullAtLeast) {
  constexpr double INNER = 200.0;
  ShownKit shown;
  auto& bar = shown.root.make<HullBar>(shown.kit);
  bar.place({0, 0}, {INNER + 6.0, 30.0});
  // One percent of 200 would be 2 units, but a hull that is left shows 10; only zero shows
  // nothing.
  for (const auto& [frac, width] : {std::pair{1.0, INNER}, {0.5, INNER / 2.0}, {0.01, 10.0}, {0.0, 0.0}}) {
    bar.show({.frac = frac, .ghost = 0.0, .color = C_GOOD});
    EXPECT_NEAR(width_of(shown.drawing(), C_GOOD), width, 1.5) << frac;
  }
  bar.show({.frac = 0.4, .ghost = 0.6, .preview = 0.9, .color = C_GOOD});
  // Ghost and preview are measured from the bar's start and not from the end of the hull: 0.6
  // gives 120 units, not the 40 between 0.4 and 0.6.
  EXPECT_NEAR(width_of(shown.drawing(), {1.0f, 1.0f, 1.0f, 0.75f}), 0.6 * INNER, 1.5);
  EXPECT_NEAR(width_of(shown.drawing(), engine::with_alpha(C_GOOD, 0.28)), 0.9 * INNER, 1.5);
}

TEST(ShieldBar, AnEmptyOneHasASignAndAFullOneNone) {
  ShownKit shown;
  auto& bar = shown.root.make<ShieldBar>(shown.kit);
  // The different alpha lets width_of tell the sign from the filling.
  const engine::Color sign = engine::with_alpha(SHIELD.color, 0.8);
  for (const auto& [height, frac, signs] :
       {std::tuple{14.0, 0.0, true}, {12.0, 0.0, true}, {8.0, 0.0, false}, {14.0, 0.1, false}}) {
    bar.place({0, 0}, {206.0, height});
    bar.show({.frac = frac});
    EXPECT_EQ(width_of(shown.drawing(), sign) > 0.0, signs) << height;
  }
  // Looks at what the last row left behind, a shield of 0.1, so that row has to stay last.
  EXPECT_GE(width_of(shown.drawing(), SHIELD.color), 8.0) << "a drop at least";
}

}  // namespace
}  // namespace kav
