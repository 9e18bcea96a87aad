#include "game/net/net_config.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

TEST(NetTrials, ComeFromTheEnvironment) {
  const auto read = [](const char* throttle, const char* checksum) {
    setenv("KAV_ENET_THROTTLE", throttle, 1);
    setenv("KAV_NET_CHECKSUM", checksum, 1);
    const NetTrials trials = net_trials();
    unsetenv("KAV_ENET_THROTTLE");
    unsetenv("KAV_NET_CHECKSUM");
    return std::pair(trials.tuning.throttle_up, trials.checksum);
  };
  const int usual = NET.tuning.throttle_up;
  EXPECT_EQ(read("[500, 16, 2]", "1"), std::pair(16, true));
  EXPECT_EQ(read("[500, 16]", "yes"), std::pair(usual, false));
  EXPECT_EQ(read("[500, 16, \"2\"]", ""), std::pair(usual, false));
}

}  // namespace
}  // namespace kav
