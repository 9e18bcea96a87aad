#include "game/online/pose_history.h"

#include <gtest/gtest.h>

#include "game/rules/kav_config.h"

namespace kav {
namespace {

constexpr SailingPose at(double z, double speed, double yaw = 0.0) {
  return {{0.0f, static_cast<float>(z)}, yaw, speed};
}

TEST(PoseHistory, FindsAShipBetweenTwoSnapshotsAndALittleLater) {
  PoseHistory poses(2);
  EXPECT_FALSE(poses.pose_at(1, 10.0));
  for (int i = 0; i < 20; ++i) poses.add(1, 10 + 3 * i, at(i, 10.0));  // 3 steps are a tenth of a second
  EXPECT_NEAR(poses.pose_at(1, 62.5)->pos.y, 17.5, 1e-4);
  EXPECT_NEAR(poses.pose_at(1, 70.0)->pos.y, 20.0, 1e-4);
  EXPECT_NEAR(poses.pose_at(1, 67.0 + 60.0)->pos.y, 19.0 + 10.0, 1e-4) << "no farther than a second";
  EXPECT_NEAR(poses.pose_at(1, 0.0)->pos.y, 12.0, 1e-4) << "the oldest that is kept";

  poses.add(1, 5, at(100.0, 0.0));  // another server, or the same one after a restart
  EXPECT_EQ(poses.pose_at(1, 60.0)->pos.y, 100.0f);
  poses.forget(1);
  EXPECT_FALSE(poses.pose_at(1, 60.0));
}

TEST(PoseHistory, AShipAgroundStandsWhereItIs) {
  PoseHistory poses(1);
  poses.add(0, 10, at(5.0, 4.0));
  for (int i = 1; i <= 14; ++i) poses.add_nothing(0, 10 + 2 * i);  // it may only not have been its turn
  EXPECT_GT(poses.pose_at(0, 38)->pos.y, 6.0f);
  poses.add_nothing(0, 40);
  EXPECT_EQ(poses.pose_at(0, 90)->pos.y, 5.0f);
  EXPECT_EQ(poses.pose_at(0, 90)->speed, 0.0);
}

TEST(PoseHistory, CurvesWithTheVelocityAndTurnsTheShortWay) {
  PoseHistory poses(1);
  poses.add(0, 0, at(0.0, 0.0, 3.0));
  poses.add(0, 30, at(5.0, 10.0, -3.0));  // from rest to 10 m/s in a second
  poses.add(0, 60, at(15.0, 10.0, -3.0));
  EXPECT_NEAR(std::abs(poses.pose_at(0, 15.0)->yaw), engine::PI, 1e-6);
  PoseHistory straight(1);
  straight.add(0, 0, at(0.0, 0.0));
  straight.add(0, 30, at(5.0, 10.0));
  EXPECT_NEAR(straight.pose_at(0, 15.0)->pos.y, 1.25, 1e-4);
}

}  // namespace
}  // namespace kav
