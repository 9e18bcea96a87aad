/*
 * Feeds the pill made-up frame times and link figures and compares the text it gives, rounding
 * included.
 */
#include "game/stage/show/perf_pill.h"

#include <gtest/gtest.h>

#include "game/online/online_status.h"
#include "tests/game/ui_kits/show/shown_kit.h"

namespace kav {
namespace {

TEST(PerfPill, TellsOfTheLastFiveSeconds) {
  ShownKit shown;
  PerfPill pill(shown.ui, shown.kit);
  const engine::FrameFigures drawing{.draw_calls = 120, .triangles = 250000};
  const PerfPill::Facts facts{Tier::MEDIUM, 0.65, drawing};
  // Seventy seconds of slow frames must leave no trace: a single one among the later 500 would
  // raise the mean to 10.4 ms.
  for (int frame = 0; frame < 700; ++frame) pill.frame(100.0, 50.0, facts, false);  // long ago
  for (int frame = 0; frame < 490; ++frame) pill.frame(10.0, 4.0, facts, false);
  // Now 500 frames take 5100 ms: 10.2 ms each, 98 fps. The slowest hundredth is five frames of 20
  // ms, hence 50.
  for (int frame = 0; frame < 10; ++frame) pill.frame(20.0, 4.0, facts, false);
  EXPECT_EQ(pill.perf_text(facts),
            "98 fps  ·  1% low 50  ·  10.2 ms  ·  cpu 4.0 ms\nMedium ×0.65  ·  120 draws  ·  0.25 M prims");
}

TEST(PerfPill, TellsOfTheLinkWhileThereIsOne) {
  ShownKit shown;
  PerfPill pill(shown.ui, shown.kit);
  OnlineStatus status;
  const auto last_line = [&] {
    const std::string text = pill.perf_text({.drawing = {}, .online = &status});
    return text.substr(text.rfind('\n') + 1);
  };
  EXPECT_EQ(last_line(), "NET — ms  ·  down 0.0 up 0.0 KB/s  ·  loss 0.0 %  ·  buf 0 ms  ·  0.0 MB");
  // 3.25 lies exactly between two tenths and is shown as the even one, 3.2.
  status.link = {
      .ping_ms = 41.6, .loss_pct = 2.5, .down_kbs = 18.2, .up_kbs = 2.0, .delay_ms = 104.6, .match_mb = 3.25};
  EXPECT_EQ(last_line(), "NET 42 ms  ·  down 18.2 up 2.0 KB/s  ·  loss 2.5 %  ·  buf 105 ms  ·  3.2 MB");
}

}  // namespace
}  // namespace kav
