#include "game/naval/kav_ship.h"

#include <gtest/gtest.h>

#include "game/rules/kav_rules.h"

namespace kav {
namespace {

constexpr double DT = 1.0 / 30.0;

class Sailing : public testing::Test {
 protected:
  Ship ship_of(int level) {
    ShipState record = Rules::new_ship(0, "Test", Controller::PLAYER);
    record.level = level;
    return Ship(record, models);
  }
  void sail(double seconds) {
    for (int i = 0; i < std::lround(seconds / DT); ++i) ship.tick(DT);
  }

  const Models models{engine::Value()};
  Ship ship = ship_of(1);
};

TEST_F(Sailing, GainsAndLosesWayAtItsOwnRates) {
  ship.throttle = 3;
  sail(7.9);
  EXPECT_LT(ship.speed, 13.0);
  sail(0.1);
  EXPECT_NEAR(ship.speed, 13.0, 1e-9);
  ship.throttle = 0;
  sail(4.9);
  EXPECT_GT(ship.speed, 0.0);
  sail(0.1);
  EXPECT_NEAR(ship.speed, 0.0, 1e-9);
  ship.throttle = -7;
  sail(1.3);
  EXPECT_EQ(ship.speed, -2.0);
}

TEST_F(Sailing, GoesSlowlyWhileTheCrewCutsLines) {
  ship.throttle = 3;
  ship.cutting = true;
  sail(10.0);
  EXPECT_EQ(ship.speed, 5.0);
  ship.throttle = -1;
  EXPECT_EQ(ship.effective_throttle(), -1);
}

TEST_F(Sailing, TurnsToStarboardFastestAtSlowSpeed) {
  constexpr double MOMENT = 1e-6;  // too short to change the speed
  ship.rudder = 5.0;               // as far as it goes
  for (const auto& [speed, degrees_per_s] :
       {std::pair{0.0, 13.5}, {2.5, 21.75}, {5.0, 30.0}, {13.0, 22.0}, {-2.0, 20.1}}) {
    ship.teleport({0.0f, 0.0f}, 0.0);
    ship.speed = speed;
    ship.tick(MOMENT);
    EXPECT_NEAR(engine::degrees(-ship.yaw()) / MOMENT, degrees_per_s, 1e-3) << speed;
  }
}

TEST_F(Sailing, SlidesOutwardInATurnAndThenFollowsItsHeading) {
  ship.throttle = 3;
  sail(12.0);
  ship.rudder = 1.0;
  sail(1.0);
  EXPECT_GT(glm::dot(ship.velocity(), ship.port_beam()), 0.5f);
  ship.rudder = std::nan("");  // no rudder at all
  sail(3.0);
  EXPECT_NEAR(engine::distance(ship.velocity(), ship.heading() * 13.0f), 0.0, 0.01);
}

TEST_F(Sailing, StandsStillWhileLockedOrSunk) {
  for (const bool locked : {true, false}) {
    ship.locked = false;
    ship.throttle = 3;
    sail(5.0);
    ship.locked = locked;
    ship.state.alive = locked;
    const engine::Vec2 place = ship.pos2();
    sail(1.0);
    EXPECT_EQ(ship.pos2(), place);
    EXPECT_EQ(ship.speed, 0.0);
    EXPECT_EQ(ship.velocity(), engine::Vec2(0.0f));
  }
}

TEST_F(Sailing, ABumpOnlyEverSlows) {
  ship.throttle = 3;
  sail(12.0);
  const engine::Vec2 velocity = ship.velocity();
  ship.collision_bump(1.5);
  EXPECT_EQ(ship.speed, 13.0);
  EXPECT_EQ(ship.velocity(), velocity);
  ship.collision_bump(-1.0);
  EXPECT_EQ(ship.speed, 0.0);
  EXPECT_EQ(ship.velocity(), engine::Vec2(0.0f));
}

TEST_F(Sailing, ALevelTakesEffectWithTheNextStep) {
  ship.state.level = 3;
  ship.throttle = 3;
  ship.tick(DT);
  EXPECT_EQ(ship.level(), 3);
  EXPECT_EQ(ship.radius(), models.hull_info(3).beam / 2.0);
  sail(12.0);
  EXPECT_NEAR(ship.speed, 14.3, 1e-9);
}

TEST_F(Sailing, KeelAndMountsTurnWithTheShip) {
  ship.teleport({100.0f, 50.0f}, engine::PI / 2.0);  // heads toward +x, its port side toward −z
  const auto keel = ship.keel_circles();
  EXPECT_NEAR(keel[0].x, 104.32, 1e-4);
  EXPECT_NEAR(keel[1].x, 100.0, 1e-4);
  EXPECT_NEAR(keel[2].x, 95.68, 1e-4);
  const engine::Vec3 point = ship.to_world({2.0f, 1.0f, 3.0f});
  EXPECT_NEAR(engine::distance(engine::flat(point), {103.0f, 48.0f}), 0.0, 1e-4);
  EXPECT_EQ(point.y, 1.0f);
}

TEST_F(Sailing, ASlotHasTheMountOfItsLevel) {
  const Ship second = ship_of(2);
  const HullMounts& mounts = models.hull_mounts(2);
  EXPECT_EQ(second.mount_local({SlotKind::HARPOON, 0}).position, mounts.harpoons[1].position);
  EXPECT_EQ(second.mount_local({SlotKind::STARBOARD, 2}).position, mounts.cannons_starboard[2].position);
  EXPECT_EQ(second.mount_local({SlotKind::CREW, 6}).position, engine::Vec3(0.0f));  // past the last one
}

}  // namespace
}  // namespace kav
