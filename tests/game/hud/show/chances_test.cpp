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

TEST(Chances, ABroadsideNeedsALoadedCannonThatBearsOnSomebodyInRange) {
  Sea sea(Mode::PRACTICE, 2);
  Ship &ship = sea.sim.ships()[0], &other = sea.sim.ships()[1];
  ship.state.cannons_port = {{1}};
  ship.state.cannons_starboard.clear();
  const auto at = [&](const Vec2& way, double metres) {
    other.teleport(ship.pos2() + way * static_cast<float>(metres), 0.0);
    return has_broadside(sea, ship);
  };
  EXPECT_EQ(at(ship.port_beam(), 100.0), true);
  EXPECT_EQ(at(-ship.port_beam(), 100.0), false);
  EXPECT_EQ(at(ship.heading(), 100.0), false) << "dead ahead";
  EXPECT_EQ(at(ship.port_beam(), CANNON.range + 5.0), std::nullopt);
  ship.state.cannons_port[0].reload = 1.0;
  EXPECT_EQ(at(ship.port_beam(), 100.0), false);
}

}  // namespace
}  // namespace kav
