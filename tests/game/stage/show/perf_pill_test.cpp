#include "game/stage/show/perf_pill.h"

#include <gtest/gtest.h>

#include "tests/game/ui_kits/show/shown_kit.h"

namespace kav {
namespace {

TEST(PerfPill, TellsOfTheLastFiveSeconds) {
  ShownKit shown;
  PerfPill pill(shown.ui, shown.kit);
  const engine::FrameFigures drawing{.draw_calls = 120, .triangles = 250000};
  const PerfPill::Facts facts{Tier::MEDIUM, 0.65, drawing};
  pill.set_shown(true);
  for (int frame = 0; frame < 700; ++frame) pill.frame(100.0, 50.0, facts, false);  // long ago
  for (int frame = 0; frame < 490; ++frame) pill.frame(10.0, 4.0, facts, false);
  for (int frame = 0; frame < 10; ++frame) pill.frame(20.0, 4.0, facts, false);
  EXPECT_EQ(pill.perf_text(facts),
            "98 fps  ·  1% low 50  ·  10.2 ms  ·  cpu 4.0 ms\nMedium ×0.65  ·  120 draws  ·  0.25 M prims");
}

}  // namespace
}  // namespace kav
