#include "game/hud/show/chances.h"

#include <gtest/gtest.h>

#include "tests/game/naval/sea.h"

namespace kav {
namespace {

using engine::Vec2;

TEST(Chances, AFastShipSeesTheShoreAhead) {
  Ship ship(Rules::new_ship(0, "Test", Controller::PLAYER), no_models());
  for (const auto& [speed, gap, off_bow_deg, seen] : {std::tuple{9.4, 35.0, 0.0, false},
                                                      {10.0, 35.0, 0.0, true},
                                                      {10.0, 45.0, 0.0, false},
                                                      {10.0, 35.0, 30.0, true},
                                                      {10.0, 35.0, 40.0, false}}) {
    ship.speed = speed;
    const double angle = engine::radians(off_bow_deg), away = 50.0 + gap;
    const IslandInfo island{.pos = Vec2(away * std::sin(angle), away * std::cos(angle)), .radius = 50.0};
    EXPECT_EQ(races_at_shore(ship, std::span(&island, 1)), seen) << speed << ' ' << gap << ' ' << off_bow_deg;
  }
}

TEST(Chances, ABroadsideNeedsALoadedCannonAndSomebodyInRange) {
  Sea sea(Mode::PRACTICE, 2);
  Ship &ship = sea.sim.ships()[0], &other = sea.sim.ships()[1];
  ship.state.cannons_port = {{1}};
  ship.state.cannons_starboard.clear();
  other.teleport(ship.pos2() + Vec2(0.0f, 100.0f), 0.0);
  EXPECT_TRUE(has_broadside(sea.sim, ship, Side::PORT));
  EXPECT_FALSE(has_broadside(sea.sim, ship, Side::STARBOARD));
  other.teleport(ship.pos2() + Vec2(0.0f, static_cast<float>(CANNON.range) + 5.0f), 0.0);
  EXPECT_FALSE(has_broadside(sea.sim, ship, Side::PORT));
  other.teleport(ship.pos2() + Vec2(0.0f, 100.0f), 0.0);
  ship.state.cannons_port[0].reload = 1.0;
  EXPECT_FALSE(has_broadside(sea.sim, ship, Side::PORT));
}

}  // namespace
}  // namespace kav
