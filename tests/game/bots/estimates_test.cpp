#include "game/bots/estimates.h"

#include <gtest/gtest.h>

#include "tests/game/rules/ships.h"

namespace kav::bots {
namespace {

TEST(Estimates, GunsSinkAShipInTheTimeTheyNeed) {
  ShipState own = new_ship(), target = new_ship();
  EXPECT_NEAR(damage_rate(own, target), 3.0, 1e-9);  // one cannon of level 1
  own.cannons_starboard = slots({4, 4, 4, 4});
  EXPECT_NEAR(damage_rate(own, target), 70.2, 1e-9);
  target.shield = 51.0;
  EXPECT_NEAR(seconds_to_sink(own, target), 351.0 / 70.2, 1e-9);
  own.cannons_port = own.cannons_starboard = {};
  EXPECT_GT(seconds_to_sink(own, target), 1e4);
}

TEST(Estimates, TheStrongerCrewWinsOnDeck) {
  const auto crewed = [](double captain_hp, int crew) {
    ShipState s = new_ship();
    s.captain.hp = captain_hp;
    for (int i = 0; i < crew; ++i) add_crew(s, {Weapon::SWORD});
    return s;
  };
  const ShipState enemy = crewed(100.0, 0);
  // Strength on deck grows with the root of the strength to endure.
  EXPECT_NEAR(chance_on_deck(crewed(100.0, 0), enemy), 0.5, 1e-9);
  EXPECT_LT(chance_on_deck(crewed(100.0 * 1.050 * 1.050, 0), enemy), 0.55);
  EXPECT_GT(chance_on_deck(crewed(100.0 * 1.052 * 1.052, 0), enemy), 0.55);

  // However strong a captain is, alone he loses.
  EXPECT_EQ(chance_on_deck(crewed(200.0, 0), crewed(1.0, 1)), 0.0);
  EXPECT_TRUE(outmatches(crewed(1.0, 1), crewed(200.0, 0), 1.25));
  EXPECT_FALSE(outmatches(crewed(100.0, 0), enemy, 1.25));
}

}  // namespace
}  // namespace kav::bots
