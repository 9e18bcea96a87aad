#include "game/naval/show/bow_spray.h"

#include <gtest/gtest.h>

#include "tests/game/naval/show/shown_sea.h"

namespace kav {
namespace {

TEST(BowSpray, TheNearestFastShipsHaveIt) {
  ShownSea sea(12);
  BowSpray spray(sea.fx, sea.scene, sea.sim, sea.fleet, no_models());
  for (Ship& ship : sea.sim.ships()) sea.place(ship, {30.0f * static_cast<float>(ship.id()), 0.0f});
  const auto spraying = [&] {
    sea.sail();
    spray.frame();
    std::vector<int> ids;
    for (const Ship& ship : sea.sim.ships()) {
      if (spray.sprays(ship)) ids.push_back(ship.id());
    }
    return ids;
  };
  EXPECT_TRUE(spraying().empty()) << "nobody moves";

  for (Ship& ship : sea.sim.ships()) ship.speed = ship.id() == 2 ? 5.0 : 12.0;
  EXPECT_EQ(spraying(), (std::vector{0, 1, 3, 4, 5, 6, 7, 8})) << "number 2 is slow, the last are too many";

  sea.scene.camera.pos.x = 330.0f;
  sea.sim.referee.eliminate(*sea.sim.ship_by_id(11), nullptr, Cause::SUNK);
  sea.sim.referee.end_step();
  EXPECT_EQ(spraying(), (std::vector{3, 4, 5, 6, 7, 8, 9, 10}));
  sea.scene.camera.pos.x = 2000.0f;
  EXPECT_TRUE(spraying().empty());
}

TEST(BowSpray, FliesToBothSidesOfTheBow) {
  ShownSea sea(1);
  BowSpray spray(sea.fx, sea.scene, sea.sim, sea.fleet, no_models());
  Ship& ship = *sea.sim.player();
  sea.place(ship, {0.0f, 0.0f}, 0.0);  // heads toward +z
  ship.speed = at_level(SHIP_LEVELS, 1).speed_full;
  for (int i = 0; i < 40; ++i) {
    spray.frame();
    sea.sail();
  }
  const auto& drops = sea.sprites();
  ASSERT_GT(drops.size(), 20u);
  const auto port = std::ranges::count_if(drops, [](const auto& drop) { return drop.transform[3].x > 0.0f; });
  EXPECT_NEAR(static_cast<double>(port) / static_cast<double>(drops.size()), 0.5, 0.2);
  const double beam = no_models().hull_info(1).beam;
  for (const auto& drop : drops) {
    EXPECT_GT(drop.transform[3].z, -1.0f);
    EXPECT_GT(std::abs(drop.transform[3].x), 0.2 * beam) << "over the deck";
  }
  ship.speed = 0.0;
  for (int i = 0; i < 60; ++i) {
    spray.frame();
    sea.sail();
  }
  EXPECT_TRUE(drops.empty()) << "she lies";
}

}  // namespace
}  // namespace kav
