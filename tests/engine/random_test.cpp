#include "engine/random.h"

#include <gtest/gtest.h>

#include <array>
#include <limits>

namespace engine {
namespace {

TEST(Random, GivesThePublishedNumbers) {
  Random random(42);
  for (const std::uint32_t expected : {0xA15C02B7u, 0x7B47F409u, 0xBA1D3330u, 0x83D2F293u, 0xBFA4784Bu, 0xCBED606Eu}) {
    EXPECT_EQ(random.bits(), expected);
  }
}

TEST(Random, EveryCallMovesTheStateOnce) {
  Random counted(7), random(7);
  for (int i = 0; i < 5; ++i) counted.bits();

  random.unit();
  random.real(3.0, 3.0);
  random.whole(4, 4);
  random.chance(0.0);
  random.whole(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
  EXPECT_EQ(random.state(), counted.state());
}

TEST(Random, WholeNumbersReachBothEndsEquallyOften) {
  Random random(1);
  std::array<int, 5> counts{};
  for (int i = 0; i < 50000; ++i) ++counts.at(random.whole(-2, 2) + 2);
  for (const int count : counts) EXPECT_NEAR(count, 10000, 400);

  for (int i = 0; i < 100; ++i) {
    const int reversed = random.whole(3, 1);
    EXPECT_TRUE(reversed >= 1 && reversed <= 3) << reversed;
  }
}

TEST(Random, ForksDependOnStateAndKeyAndLeaveTheStateAlone) {
  Random random(5);
  const std::uint64_t state = random.state();
  const std::uint64_t first = random.fork(1).state();
  EXPECT_EQ(random.state(), state);
  EXPECT_EQ(random.fork(1).state(), first);
  EXPECT_NE(random.fork(2).state(), first);
  random.bits();
  EXPECT_NE(random.fork(1).state(), first);
}

// Somebody has worked out the state from what he has seen, and so knows the next one, too.
TEST(Random, WithoutItsSecretNobodyFollowsAGenerator) {
  Random open(7), hidden(7), guessed(7);
  hidden.hide({1, 2});
  guessed.hide({1, 3});
  for (int i = 0; i < 100; ++i) {
    ASSERT_EQ(open.state(), hidden.state());
    const std::uint32_t fork = hidden.fork(i).bits(), next = hidden.bits();
    EXPECT_NE(open.fork(i).bits(), fork);
    EXPECT_NE(guessed.fork(i).bits(), fork);
    EXPECT_NE(open.bits(), next);
    EXPECT_NE(guessed.bits(), next);
  }
  Random again(7);
  again.hide({1, 2});
  for (int i = 0; i < 100; ++i) again.bits();
  EXPECT_EQ(again.bits(), hidden.bits()) << "whoever has it draws the same";
}

}  // namespace
}  // namespace engine
