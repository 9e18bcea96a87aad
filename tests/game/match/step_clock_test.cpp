#include "game/match/step_clock.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

TEST(StepClock, CutsFramesIntoSteps) {
  StepClock clock;
  EXPECT_EQ(clock.advance(0.02), 0);
  EXPECT_DOUBLE_EQ(clock.since_step(), 0.02);
  EXPECT_EQ(clock.advance(0.02), 1);
  EXPECT_EQ(clock.advance(0.1), 3);
}

TEST(StepClock, AStallIsNotCaughtUpWith) {
  StepClock clock;
  EXPECT_EQ(clock.advance(2.0), 40);
  EXPECT_EQ(clock.advance(0.0), 1) << "at most one step is kept";
  EXPECT_EQ(clock.advance(0.0), 0);
}

}  // namespace
}  // namespace kav
