#include "game/world/kav_world.h"

#include <gtest/gtest.h>

#include "tests/game/world/maps.h"

namespace kav {
namespace {

using engine::Vec2;

World sea_with(const std::vector<std::pair<Vec2, double>>& islands) { return World(map_with(Mode::PRACTICE, islands)); }

Vec2 random_place(const World& world, engine::Random& rng) {
  const double x = rng.real(-world.radius(), world.radius());
  return Vec2(x, rng.real(-world.radius(), world.radius()));
}

TEST(World, CirclesArePushedOutOfEveryIslandTheyOverlap) {
  const World world = sea_with({{{0, 0}, 50.0}, {{0, 100}, 50.0}});
  for (const double r : {10.0, 45.0}) {  // found by place, and compared with all
    EXPECT_EQ(world.collide_circle({50, 0}, r), Vec2(r, 0));
    EXPECT_EQ(world.collide_circle({0, -r}, r), Vec2(0, -50));
    EXPECT_EQ(world.collide_circle({0, 50}, r), Vec2(0, 0)) << "equal pushes from two sides";
    EXPECT_EQ(world.collide_circle({0, 0}, r - 1), Vec2(49 + r, 0)) << "on the very centre";
    EXPECT_EQ(world.collide_circle({50 + r, 0}, r), Vec2(0, 0)) << "touching is no overlap";
  }
}

TEST(World, NoIslandIsMissedNearAnyPlace) {
  const World world(Mode::BR, engine::Random(1));
  engine::Random rng(2);
  for (int i = 0; i < 20000; ++i) {
    const Vec2 pos = random_place(world, rng);
    const auto within_reach = [&](const IslandInfo& island) {
      return engine::distance(pos, island.pos) <= island.radius + 40.0;
    };
    const auto found = std::ranges::find_if(world.islands(), within_reach);
    const int expected = found == world.islands().end() ? -1 : found->index;
    ASSERT_EQ(world.island_at(pos, 40.0), expected);
    ASSERT_EQ(world.collide_circle(pos, 40.0) != Vec2(0.0f), expected >= 0);
  }
}

TEST(World, TellsHowMuchOfADiscIsWater) {
  const World world = sea_with({{{0, 0}, 50.0}});
  for (const auto& [r, share] : {std::pair{50.0, 0.0}, {100.0, 0.75}, {500.0, 0.99}}) {
    EXPECT_NEAR(world.water_share({0, 0}, r), share, 0.02) << r;
  }
}

TEST(World, PlacesThatAreNowhereAreOpenSea) {
  const World world = sea_with({{{0, 0}, 800.0}});
  const float nan = std::numeric_limits<float>::quiet_NaN(), inf = std::numeric_limits<float>::infinity();
  for (const Vec2& pos : {Vec2(nan, 0), Vec2(0, nan), Vec2(inf, 0), Vec2(0, -inf), Vec2(1e30f, 0), Vec2(0, -1301)}) {
    EXPECT_EQ(world.island_at(pos), -1);
    EXPECT_EQ(world.height_at(pos), -8.0);
    EXPECT_EQ(world.collide_circle(pos, 10.0), Vec2(0, 0));
    EXPECT_EQ(world.collide_circle(pos, 100.0), Vec2(0, 0));
  }
}

TEST(World, TheGroundFallsFromTheBeachIntoTheSea) {
  const World world(Mode::QUICK, engine::Random(3));
  for (const IslandInfo& island : world.islands()) {
    const double angle = 1.0 + island.index, shore = island.shore_r(angle);
    const auto height = [&](double distance) { return world.height_at(island.pos + polar(angle, distance)); };
    EXPECT_NEAR(height(shore * island.beach_u), island.beach_h, 0.05);
    EXPECT_NEAR(height(shore), 0.0, 0.01);
    EXPECT_LT(height(shore + 0.2), 0.0);
    EXPECT_GT(height(shore + 0.2), -0.2);
    EXPECT_EQ(height(island.radius + 0.1), -8.0);
    EXPECT_GT(world.height_at(island.pos + island.peak_off), island.large ? 30.0 : 1.0);
  }
}

TEST(World, ShipsStartInOpenWaterFarApartAndLookInward) {
  const World world(Mode::BR, engine::Random(4));
  engine::Random rng(5);
  const std::vector<SpawnPoint> points = world.spawn_points(100, rng);
  ASSERT_EQ(points.size(), 100u);
  for (const SpawnPoint& point : points) {
    EXPECT_LE(glm::length(point.pos), 0.88 * world.radius() + 0.01);
    EXPECT_LE(std::abs(engine::wrap_angle(point.yaw - engine::exact::yaw_of(-point.pos))), 0.9 + 1e-6);
    for (const IslandInfo& island : world.islands()) {
      EXPECT_GE(engine::distance(point.pos, island.pos), island.radius + 90.0);
    }
    for (const SpawnPoint& other : points) {
      EXPECT_TRUE(&other == &point || engine::distance(point.pos, other.pos) > 200.0);
    }
  }
}

TEST(World, NoShipsTakeNoDraws) {
  engine::Random rng(6);
  const std::uint64_t before = rng.state();
  EXPECT_TRUE(sea_with({}).spawn_points(0, rng).empty());
  EXPECT_EQ(rng.state(), before);
}

TEST(World, AShipWithoutClearWaterStartsInTheMiddle) {
  engine::Random rng(7);
  const auto points = sea_with({{{0, 0}, 900.0}}).spawn_points(1, rng);
  EXPECT_EQ(points.at(0).pos, Vec2(0, 0));
  EXPECT_LE(std::abs(points.at(0).yaw), 0.9);
}

}  // namespace
}  // namespace kav
