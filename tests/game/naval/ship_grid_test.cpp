#include "game/naval/ship_grid.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/random.h"
#include "game/naval/kav_ship.h"
#include "game/rules/kav_rules.h"

namespace kav {
namespace {

constexpr double CELL_M = 200.0;

// Ships that jump about, some of them over the rim, compared with looking at every one of them.
struct Ships : testing::Test {
  Ships() {
    ships.reserve(60);
    for (int id = 0; id < 60; ++id) {
      ships.emplace_back(Rules::new_ship(id, "", Controller::BOT), models);
      afloat.push_back(&ships.back());
    }
  }
  engine::Vec2 somewhere() { return engine::Vec2(rng.real(-1300.0, 1300.0), rng.real(-1300.0, 1300.0)); }

  const Models models{engine::Value()};
  engine::Random rng{5};
  std::vector<Ship> ships;
  std::vector<Ship*> afloat;
  ShipGrid grid{1000.0, CELL_M, 60};
};

TEST_F(Ships, AreFoundWhereTheyWereMovedTo) {
  std::vector<Ship*> near, expected;
  for (int round = 0; round < 100; ++round) {
    if (round % 10 == 0) grid.rebuild(afloat);
    for (int i = 0; i < 20; ++i) {
      Ship& ship = ships[static_cast<std::size_t>(rng.whole(0, 59))];
      ship.teleport(somewhere(), 0.0);
      grid.moved(ship);
    }
    grid.refile();

    const engine::Vec2 from = somewhere();
    const double r = rng.real(0.0, 900.0);
    grid.near(from, r, near);
    std::sort(near.begin(), near.end());
    expected.clear();
    for (Ship& ship : ships) {
      if (engine::length_squared(ship.pos2() - from) <= r * r) expected.push_back(&ship);
    }
    ASSERT_EQ(near, expected) << "round " << round;
  }
}

TEST_F(Ships, MeetEveryNeighbourOnce) {
  for (Ship& ship : ships) ship.teleport(somewhere(), 0.0);
  grid.rebuild(afloat);
  std::set<std::pair<int, int>> met;
  grid.each_close_pair([&](Ship& a, Ship& b) {
    EXPECT_TRUE(met.insert(std::minmax(a.id(), b.id())).second) << a.id() << " and " << b.id() << " met before";
  });
  for (const Ship& a : ships) {
    for (const Ship& b : ships) {
      if (a.id() >= b.id() || engine::distance(a.pos2(), b.pos2()) > CELL_M) continue;
      EXPECT_TRUE(met.contains({a.id(), b.id()})) << a.id() << " and " << b.id();
    }
  }
}

}  // namespace
}  // namespace kav
