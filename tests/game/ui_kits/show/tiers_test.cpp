#include "game/ui_kits/show/tiers.h"

#include <gtest/gtest.h>

#include "engine/show/ui/ui.h"

namespace kav {
namespace {

using engine::Canvas, engine::Rect, engine::Vec2;

Rect around(const Canvas& canvas) {
  Rect all;
  for (const auto& vertex : canvas.list.vertices) {
    const Rect point{vertex.pos, Vec2(0.0f)};
    all = &vertex == &canvas.list.vertices.front() ? point : all.with(point);
  }
  return all;
}

TEST(Tiers, BadgesAreAsWideAsTheirDotsAsk) {
  const std::array<double, 4> widths{28.6, 30.2, 40.38, 40.82}, small{22.0, 23.23, 31.06, 31.4};
  for (int level = 1; level <= 4; ++level) {
    EXPECT_NEAR(tier_badge_size(26.0, level).x, widths[static_cast<std::size_t>(level - 1)], 0.01);
    EXPECT_NEAR(tier_badge_size(20.0, level).x, small[static_cast<std::size_t>(level - 1)], 0.01);
  }
  EXPECT_EQ(tier_badge_size(26.0, 0), tier_badge_size(26.0, 1));
}

TEST(Tiers, DotsAreClampedAndCentred) {
  for (const auto& [count, width] :
       {std::pair{0, 0.0}, {1, 12.0}, {4, 10 * 4 + 3 * 4.5 + 2}, {6, 10 * 4 + 3 * 4.5 + 2}}) {
    Canvas canvas;
    canvas.fringe = 0.0;
    draw_level_dots(canvas, {50, 20}, 10.0, count);
    const Rect dots = around(canvas);
    EXPECT_NEAR(dots.size.x, width, 0.3) << count;
    EXPECT_NEAR(dots.center().x, count > 0 ? 50.0 : 0.0, 0.2);
  }
}

TEST(Tiers, OnlyWholeMarksGlow) {
  constexpr Rect CHIP{{100, 100}, {40, 40}};
  const auto reach = [&](int level, double alpha) {
    Canvas canvas;
    draw_level_chip(canvas, CHIP, level, nullptr, alpha);
    return CHIP.pos.x - around(canvas).pos.x;
  };
  for (const auto& [level, alpha, glows] :
       {std::tuple{2, 1.0, false}, {3, 1.0, true}, {4, 1.0, true}, {4, 0.5, false}}) {
    EXPECT_EQ(reach(level, alpha) > 2.0f, glows) << level << " " << alpha;
  }
}

TEST(Tiers, EmptySlotsAreDashedWithinTheirRectangle) {
  for (const Vec2& size : {Vec2(40, 40), Vec2(12, 17), Vec2(4, 20)}) {  // the last is narrower than its corners
    Canvas canvas;
    draw_empty_slot(canvas, {{10, 10}, size}, 8.0);
    const Rect drawn = around(canvas);
    EXPECT_GT(canvas.list.indices.size(), 300u);
    for (const int axis : {0, 1}) {
      EXPECT_NEAR(drawn.pos[axis], 10.0f, 2.5) << size.x;
      EXPECT_NEAR(drawn.end()[axis], 10.0f + size[axis], 2.5) << size.x;
    }
  }
}

TEST(TierBadge, TakesRoomOnlyForALevelAndPulsesForAWhile) {
  engine::Ui ui;
  auto& badge = ui.layer(0).make<TierBadge>();
  EXPECT_FALSE(badge.visible());
  badge.set_level(3);
  EXPECT_TRUE(badge.visible());
  EXPECT_EQ(badge.min_size(), glm::ceil(tier_badge_size(26.0, 3)));
  ui.frame(0.0);
  const std::size_t still = ui.drawing().indices.size();
  badge.pulse(ui.tweens);
  for (const auto& [seconds, pulses] : {std::pair{0.0, true}, {0.7, true}, {0.8, false}}) {
    ui.frame(seconds);
    EXPECT_EQ(ui.drawing().indices.size() > still, pulses) << seconds;
  }
  badge.set_level(0);
  EXPECT_FALSE(badge.visible());
  EXPECT_EQ(badge.min_size(), Vec2(0.0f));
}

}  // namespace
}  // namespace kav
