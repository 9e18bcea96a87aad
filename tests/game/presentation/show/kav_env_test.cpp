#include "game/presentation/show/kav_env.h"

#include <gtest/gtest.h>

#include "game/presentation/show/launch_mist.h"

namespace kav {
namespace {

using engine::Vec3;

struct EnvTest : testing::Test {
  // A ship straight ahead of a camera that stands at `height`.
  static Env::Followed ship(double away, double length = 18.0, double height = 0.0) {
    return {Vec3(0.0, height, -away), length};
  }
  const engine::InstancesNode& rain() const {
    return static_cast<const engine::InstancesNode&>(*scene.root.children().at(0));
  }

  engine::Scene scene;
  Env env{scene, AirTextures()};
};

TEST_F(EnvTest, FogClosesInWithTheStorm) {
  const struct {
    double storm, begin, end;
  } cases[] = {
      {0.0, 350.0, 15000.0}, {0.25, 206.0, 3832.3}, {0.5, 121.2, 1018.9}, {1.0, 42.0, 97.0}, {7.0, 42.0, 97.0}};
  for (const auto& [storm, begin, end] : cases) {
    env.frame(0.0, storm, ship(42.0));
    EXPECT_NEAR(scene.fog.begin, begin, 0.06) << storm;
    EXPECT_NEAR(scene.fog.end, end, 0.06) << storm;
  }
  EXPECT_EQ(scene.fog.density, 1.0);
  env.frame(0.0, 1.0, ship(200.0, 30.0));
  EXPECT_DOUBLE_EQ(scene.fog.begin, 206.0) << "from the bow of a long ship";
  env.frame(0.0, 1.0, std::nullopt);
  EXPECT_DOUBLE_EQ(scene.fog.begin, 42.0);
}

TEST_F(EnvTest, AMatchBeginsInMistThatLifts) {
  LaunchMist mist(scene, AirTextures());
  const auto sheets = [&] {
    return std::ranges::count_if(scene.root.children(),
                                 [](const auto& node) { return node->name == "LaunchMist" && node->visible; });
  };
  const auto after = [&](double dt) {
    mist.frame(dt, Vec3(0.0f));
    env.mist = mist.strength();
    env.frame(0.0, 0.0, ship(42.0));
    return mist.strength();
  };
  EXPECT_EQ(after(1.0), 0.0);
  EXPECT_EQ(sheets(), 0);
  mist.rise();
  EXPECT_EQ(after(0.35), 1.0);
  EXPECT_EQ(scene.fog.begin, 18.0);
  EXPECT_EQ(scene.fog.end, 578.0);
  EXPECT_EQ(sheets(), 3);
  EXPECT_NEAR(after(1.125), 0.5, 1e-9);
  EXPECT_EQ(sheets(), 3);
  after(0.5);
  EXPECT_EQ(sheets(), 2) << "the uppermost has gone";
  EXPECT_EQ(after(0.7), 0.0);
  EXPECT_EQ(sheets(), 0);
  EXPECT_NEAR(scene.fog.end, 15000.0, 0.1);
}

TEST_F(EnvTest, HazeThinsForAHighCameraAndEndsWithItsSight) {
  for (const auto& [height, density] : {std::pair{20.0, 0.62}, {1500.0, 0.31}, {2000.0, 0.186}, {5000.0, 0.186}}) {
    scene.camera.pos.y = static_cast<float>(height);
    env.frame(0.0, 0.0, std::nullopt);
    EXPECT_NEAR(scene.fog.density, density, 1e-9) << height;
  }
  for (const auto& [far, end] : {std::pair{9000.0, 8181.8}, {12000.0, 10909.1}}) {
    env.apply_quality({.camera_far = far});
    env.frame(0.0, 0.0, std::nullopt);
    EXPECT_NEAR(scene.fog.end, end, 0.05);
    EXPECT_EQ(scene.camera.far, far);
  }
}

TEST_F(EnvTest, ShadowsReachTheShipInSteps) {
  env.apply_quality({.shadow_distance = 180.0});
  for (const auto& [away, reach] :
       {std::pair{100.0, 180.0}, {200.0, 250.0}, {201.0, 250.0}, {230.0, 275.0}, {90.0, 180.0}}) {
    env.frame(0.0, 0.0, ship(away, 30.0));
    EXPECT_EQ(scene.sun.shadow_distance, reach) << away;
  }
}

TEST_F(EnvTest, AQualityLeavesNothingOfTheOneBefore) {
  const auto usual = scene.finish.glow_levels;
  env.apply_quality({.glow = EnvQuality::Glow::MID});
  EXPECT_NE(scene.finish.glow_levels, usual);
  env.apply_quality({});
  EXPECT_EQ(scene.finish.glow_levels, usual);
}

TEST_F(EnvTest, LightningLightsTheSkyAndFades) {
  std::vector<double> heard;
  env.lightning_flashed.connect([&](double strength) { heard.push_back(strength); });
  const engine::Color haze = scene.fog.color;
  EXPECT_TRUE(env.flash_lightning(2.0));
  EXPECT_EQ(heard, std::vector{2.0});
  env.frame(0.0, 0.0, std::nullopt);
  EXPECT_DOUBLE_EQ(scene.flash.energy, 2.2 * 1.5) << "at most";
  EXPECT_GT(scene.sky_energy, 1.5);
  EXPECT_EQ(scene.fog.color, haze) << "only the storm's fog is lit";
  env.frame(0.4, 0.0, std::nullopt);
  EXPECT_GT(scene.flash.energy, 0.2) << "an afterglow";
  env.frame(0.4, 0.0, std::nullopt);
  EXPECT_EQ(scene.flash.energy, 0.0);
  EXPECT_EQ(scene.sky_energy, 1.0);
}

// It lights the whole screen, whoever makes it strike.
TEST_F(EnvTest, NoLightningStrikesBeforeTheLastHasFaded) {
  constexpr double PICTURE_S = 1.0 / 60.0;
  double seen = 0.0, dark_for = 1.0, shortest = 1.0;
  for (int i = 0; i < 3600; ++i) {
    const bool could = env.lightning() == 0.0;
    EXPECT_EQ(env.flash_lightning(i % 7 == 0 ? 1.5 : 0.2), could) << i;
    env.frame(PICTURE_S, 1.0, std::nullopt);
    const double last = std::exchange(seen, env.lightning());
    if (seen > last + 0.2) shortest = std::min(shortest, std::exchange(dark_for, 0.0));
    dark_for += PICTURE_S;
  }
  EXPECT_GT(shortest, 1.0 / 3.0) << "from one flash to the next";
}

TEST_F(EnvTest, LightningComesByItselfDeepInTheStorm) {
  std::vector<double> strengths;
  env.lightning_flashed.connect([&](double strength) { strengths.push_back(strength); });
  env.frame(5.0, 0.5, std::nullopt);
  env.frame(100.0, 0.45, std::nullopt);
  EXPECT_TRUE(strengths.empty());
  env.frame(1.0, 0.5, std::nullopt);
  EXPECT_EQ(strengths.size(), 1u) << "the time that had passed before still counts";
  for (int i = 0; i < 10000; ++i) env.frame(0.1, 1.0, std::nullopt);
  EXPECT_GT(strengths.size(), 1000 / 9.1);
  EXPECT_LT(strengths.size(), 1000 / 3.5);
  for (const double strength : strengths) EXPECT_TRUE(strength >= 0.6 && strength <= 1.2);
}

TEST_F(EnvTest, RainsByTheStormAndTheQuality) {
  const auto share = [&](double storm) {
    env.frame(0.0, storm, std::nullopt);
    return rain().visible ? static_cast<double>(rain().shown) / static_cast<double>(rain().instances.size()) : 0.0;
  };
  EXPECT_EQ(share(0.05), 0.0);
  EXPECT_NEAR(share(0.06), 0.066, 0.03);
  EXPECT_EQ(share(0.95), 1.0);
  env.apply_quality({.particles = 0.35});
  EXPECT_NEAR(share(1.0), 0.35, 0.03);
}

TEST_F(EnvTest, TheSkysLightIsTakenAnewInFewSteps) {
  const int before = scene.sky_revision;
  for (int i = 0; i <= 1000; ++i) env.frame(0.0, i / 1000.0, std::nullopt);
  EXPECT_EQ(scene.sky_revision, before + 20);
  env.frame(0.0, 0.0, std::nullopt);
  EXPECT_EQ(scene.sky_revision, before + 21) << "it clears up again";
}

}  // namespace
}  // namespace kav
