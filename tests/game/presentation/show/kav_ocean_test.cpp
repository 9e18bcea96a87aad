#include "game/presentation/show/kav_ocean.h"

#include <gtest/gtest.h>

#include <set>

namespace kav {
namespace {

using engine::Vec2;
using engine::Vec3;

struct OceanTest : testing::Test {
  static void SetUpTestSuite() { textures = std::make_unique<SeaTextures>(); }
  static void TearDownTestSuite() { textures.reset(); }
  static inline std::unique_ptr<SeaTextures> textures;

  engine::Scene scene;
  Ocean ocean{scene, *textures};
};

constexpr OceanQuality LOW{96, 2.0, 768, 450.0}, MEDIUM{128, 1.4, 1536, 700.0}, HIGH{192, 1.0, 3072, 1000.0};

TEST_F(OceanTest, TheSwellOfACalmSea) {
  constexpr double NEAR = 1.5e-6;
  EXPECT_NEAR(ocean.height_at(0, 0), 0.179743, NEAR);
  const Vec3 normal = ocean.normal_at(0, 0);
  EXPECT_NEAR(normal.x, 0.020231, NEAR);
  EXPECT_NEAR(normal.y, 0.999140, NEAR);
  EXPECT_NEAR(normal.z, -0.036181, NEAR);
  EXPECT_NEAR(ocean.height_at(10, -5), 0.159127, NEAR);
  for (int i = 0; i < 50; ++i) ocean.frame(0.25, Vec3(0.0f));
  EXPECT_NEAR(ocean.height_at(100, 250), 0.180157, NEAR);
}

TEST_F(OceanTest, NormalsStandOnTheSlope) {
  const double step = 0.02;
  for (int i = 0; i < 100; ++i) {
    const double x = 3.7 * i, z = -2.9 * i;
    const Vec3 normal = ocean.normal_at(x, z);
    const double right = ocean.height_at(x + step, z) - ocean.height_at(x - step, z);
    const double down = ocean.height_at(x, z + step) - ocean.height_at(x, z - step);
    EXPECT_NEAR(-normal.x / normal.y, right / (2 * step), 1e-3);
    EXPECT_NEAR(-normal.z / normal.y, down / (2 * step), 1e-3);
  }
}

TEST_F(OceanTest, WavesGrowOutsideTheSafeCircle) {
  const double calm = ocean.height_at(300, 0);
  ocean.set_storm({100.0f, 0.0f}, 200.0);
  const struct {
    double x, factor;
  } places[] = {{100, 0.0}, {260, 0.0}, {300, 0.126200}, {350, 0.5}, {440, 1.0}, {5000, 1.0}};
  for (const auto& place : places) EXPECT_NEAR(ocean.storm_wave_factor(place.x, 0), place.factor, 1e-6) << place.x;
  EXPECT_NEAR(ocean.height_at(300, 0), calm * (1.0 + 1.8 * 0.126200), 1e-6);

  ocean.set_storm({0.0f, 0.0f}, 0.0);
  EXPECT_NEAR(ocean.storm_wave_factor(0, 0), 0.126200, 1e-6) << "nowhere is safe any more";
}

TEST_F(OceanTest, TheGridIsAsFineAsTheQualitySays) {
  const struct {
    OceanQuality quality;
    std::size_t vertices;
  } cases[] = {{LOW, 10369}, {MEDIUM, 18433}, {HIGH, 36673}};
  for (const auto& c : cases) {
    ocean.apply_quality(c.quality);
    const engine::Surface& grid = ocean.grid().surfaces()[0];
    EXPECT_EQ(grid.vertices.size(), c.vertices);
    EXPECT_EQ(std::set(grid.indices.begin(), grid.indices.end()).size(), c.vertices);
    EXPECT_FLOAT_EQ(glm::length(grid.vertices.back().pos), 16000.0f);
    for (std::size_t i = 0; i < grid.indices.size(); i += 3) {
      const auto corner = [&](std::size_t k) { return grid.vertices[grid.indices[i + k]].pos; };
      ASSERT_GT(glm::cross(corner(2) - corner(0), corner(1) - corner(0)).y, 0.0f) << "seen from above";
    }
  }

  const std::uint32_t before = ocean.grid().id();
  ocean.apply_quality({HIGH.segments, HIGH.ring_mul, 64, 10.0});
  EXPECT_EQ(ocean.grid().id(), before) << "made only for its own numbers";
}

TEST_F(OceanTest, ShipsLeaveAWakeThatFades) {
  Wakes& wakes = ocean.wakes();
  const auto passed = [&](float z, double strength) {
    return WakePoint{{3.0f, z}, {0.0f, 1.0f}, strength, wakes.time()};
  };
  ocean.frame(1.0, Vec3(0.0f, 20.0f, 0.0f));
  const WakePoint first = passed(-4.0f, 1.0);
  wakes.add(first, passed(-4.0f, 0.01), 2.0);
  wakes.add(first, passed(1001.0f, 1.0), 2.0);
  EXPECT_TRUE(wakes.stretches().empty()) << "too weak, too far";

  wakes.add(first, passed(0.0f, 1.0), 2.0, 5);
  ocean.frame(4.0, Vec3(0.0f));
  wakes.add(passed(0.0f, 1.0), passed(4.0f, 0.5), 2.0, -1);
  ASSERT_EQ(wakes.stretches().size(), 2u);
  EXPECT_EQ(wakes.stretches()[0].extra, engine::Vec4(1.0f, 1.0f, 0.75f, 0.0f));
  EXPECT_EQ(wakes.stretches()[1].extra, engine::Vec4(5.0f, 0.5f, 0.0f, 0.0f));

  ocean.frame(2.0, Vec3(0.0f));
  ASSERT_EQ(wakes.stretches().size(), 1u);
  EXPECT_EQ(wakes.stretches()[0].extra.x, 5.0f);
}

TEST_F(OceanTest, ANewStretchTakesTheOldestOnesPlaceWhenThereIsNoOther) {
  Wakes& wakes = ocean.wakes();
  const auto add = [&](int count) {
    for (int i = 0; i < count; ++i) wakes.add({}, {.strength = 0.1 + i * 0.0001}, 2.0);
  };
  add(3073);
  EXPECT_EQ(wakes.stretches().size(), 3072u);
  EXPECT_FLOAT_EQ(wakes.stretches().front().extra.y, 0.1001f);
  EXPECT_FLOAT_EQ(wakes.stretches().back().extra.y, 0.4072f);

  ocean.apply_quality({HIGH.segments, HIGH.ring_mul, HIGH.wake_capacity, 10.0});
  EXPECT_EQ(wakes.stretches().size(), 3072u);
  ocean.apply_quality(MEDIUM);
  EXPECT_TRUE(wakes.stretches().empty());
  add(2000);
  EXPECT_EQ(wakes.stretches().size(), 1536u);
}

}  // namespace
}  // namespace kav
