#include "game/net/quantise.h"

#include <gtest/gtest.h>

namespace kav::wire {
namespace {

TEST(Quantise, PlacesKeepToTheirSquare) {
  for (const auto& [v, q] : {std::pair{-4300.0, 0}, {4300.0, 65535}, {-9000.0, 0}, {9000.0, 65535}}) {
    EXPECT_EQ(q_pos(v), q) << v;
  }
  for (const double v : {0.0, -1234.5, 4299.9}) {
    EXPECT_NEAR(dq_pos(q_pos(v)), v, 0.066);
    EXPECT_NEAR(dq_own(q_own(v)), v, 0.0003);
  }
  EXPECT_EQ(q_pos(std::nan("")), 0);
}

TEST(Quantise, YawWrapsBeforeAndAfterItIsRounded) {
  for (const auto& [yaw, q] : {std::pair{-engine::PI, 0},
                               {0.0, 32768},
                               {engine::PI - 1e-6, 0},
                               {engine::PI / 2.0, 49152},
                               {-3.0 * engine::PI / 2.0, 49152}}) {
    EXPECT_EQ(q_yaw(yaw), q) << yaw;
  }
  EXPECT_NEAR(dq_yaw(q_yaw(1.0)), 1.0, 0.0001);
}

TEST(Quantise, HelmFitsAByte) {
  EXPECT_EQ(q_helm({0, 0.0}), 47);
  EXPECT_EQ(q_helm({5, 0.0}), q_helm({3, 0.0}));
  EXPECT_EQ(dq_helm(q_helm({-1, 0.5})).throttle, -1);
  EXPECT_EQ(dq_helm(q_helm({-1, 0.5})).rudder, 8.0 / 15.0);
  EXPECT_EQ(dq_helm(255).throttle, 3);  // of a byte that no helm makes
  EXPECT_EQ(dq_helm(255).rudder, 1.0);
}

TEST(Quantise, NumbersThatStartAgainKeepTheirOrder) {
  EXPECT_TRUE(seq_newer<std::uint16_t>(0, 65535));
  EXPECT_FALSE(seq_newer<std::uint16_t>(7, 7));
  EXPECT_FALSE(seq_newer<std::uint16_t>(32768, 0));
  EXPECT_TRUE(seq_newer<std::uint8_t>(3, 250));
  EXPECT_FALSE(seq_newer<std::uint8_t>(200, 10));
}

}  // namespace
}  // namespace kav::wire
