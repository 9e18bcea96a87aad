#include "game/online/timeline.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

// Snapshots of every second step, each `late_ms` of its number later than it should.
template <class Late>
Timeline after(int snapshots, Late&& late_ms, double round_trip_ms = 100.0) {
  Timeline time;
  for (int i = 0; i < snapshots; ++i) {
    if (i > 0) time.advance(), time.advance();
    time.heard(static_cast<std::uint32_t>(500 + 2 * i), round_trip_ms, std::lround(i * 200.0 / 3.0 + late_ms(i)));
  }
  return time;
}

TEST(Timeline, TheDelayFollowsHowEvenlySnapshotsCome) {
  const auto delay = [](double late_ms) { return after(600, [&](int i) { return i % 2 * late_ms; }).delay_ms(); };
  EXPECT_NEAR(delay(0.0), 133.3, 2.0);
  EXPECT_NEAR(delay(8.0), 165.3, 2.0);
  EXPECT_EQ(delay(60.0), 300.0);
  Timeline fast;
  for (std::uint32_t i = 0; i < 600; ++i) fast.heard(i, 0.0, std::lround(i * 100.0 / 3.0));
  EXPECT_EQ(fast.delay_ms(), 120.0);
}

TEST(Timeline, KnowsWhatTheTimeIsThere) {
  EXPECT_FALSE(Timeline().is_known());
  const Timeline time = after(300, [](int) { return 0.0; });
  EXPECT_NEAR(time.arriving_step(), 500 + 2 * 299, 0.05);
  EXPECT_NEAR(time.server_step() - time.arriving_step(), 1.5, 0.01);
  EXPECT_NEAR(time.server_step() - time.render_step(), 4.0, 0.2);
}

TEST(Timeline, CatchesUpGentlyUnlessItIsFarOff) {
  for (const int off : {10, 20}) {
    Timeline time;
    time.heard(100, 0.0, 0);
    time.heard(static_cast<std::uint32_t>(100 + off), 0.0, 100);
    EXPECT_NEAR(time.server_step(), off == 10 ? 101.0 : 120.0, 1e-9);
  }
  Timeline time;
  time.heard(100, 80.0, 0);
  time.heard(102, 6000.0, 67);
  EXPECT_EQ(time.round_trip_ms(), 80.0) << "no link is as slow as that";
}

}  // namespace
}  // namespace kav
