#include "game/online/shown_fleet.h"

#include <gtest/gtest.h>

#include "tests/game/naval/sea.h"
#include "tests/game/world/maps.h"

namespace kav {
namespace {

class Fleet : public testing::Test {
 protected:
  Fleet() {
    sight.ships.resize(3);
    sight.seen.resize(3);
    time.heard(100, 0.0, 0);
  }
  static wire::ShipRecord record(double x, double hull, const wire::Loadout& loadout = {.port = {2, 3}}) {
    return wire::q_ship({.pos = {x, 0.0}, .hull = hull, .shield = 100.0, .flags = wire::F_ALIVE},
                        wire::loadout_bytes(loadout));
  }
  void know(int ship, const wire::ShipRecord& its_record) {
    sight.ships[ship] = its_record;
    sight.seen[ship] = 1;
  }
  void read(std::uint32_t step, const std::vector<std::uint8_t>& told, std::optional<wire::OwnShip> own = {}) {
    fleet.read({.header = {.step = step, .own_id = own ? 0 : -1}, .told = told, .own = own}, sight);
  }
  bool is_known(int ship) { return sea.sim.seats.is_known(ships[ship]); }

  Sea sea{Mode::QUICK, 3, World(map_with(Mode::QUICK, {})), Role::REPLICA};
  std::vector<Ship>& ships = sea.sim.ships();
  Timeline time;
  ShownFleet fleet{sea, time};
  wire::Sight sight;
};

TEST_F(Fleet, ASnapshotThatKnowsLessTakesNothingBack) {
  know(1, record(50.0, 300.0));
  read(100, {1});
  EXPECT_TRUE(is_known(1));
  EXPECT_EQ(ships[1].state.cannons_port.size(), 2u);
  sight.seen[1] = 0;  // it builds on one from before
  for (std::uint32_t step = 102; step <= 144; step += 2) read(step, {});
  EXPECT_TRUE(is_known(1));
  read(146, {});
  EXPECT_FALSE(is_known(1));

  know(1, record(50.0, 200.0));
  read(148, {1});
  know(1, record(50.0, 300.0));  // as it was, and as it is again
  for (std::uint32_t step = 150; step <= 238; step += 2) read(step, {});
  EXPECT_NEAR(ships[1].state.hull_hp, 200.0, 0.1);
  read(240, {});
  EXPECT_NEAR(ships[1].state.hull_hp, 300.0, 0.1);
}

TEST_F(Fleet, TheOwnShipIsToldInFull) {
  know(0, record(0.0, 300.0, {.port = {2}, .crew_guns = {3}}));
  wire::OwnShip own{.pos = {1.0f, 2.0f}, .captain_hp = 55.0, .crew_hp = {0.0, 20.0}, .eliminations = 4};
  own.loot_progress = 0.5;
  own.port_reload = {7.5};
  own.combat_timer = 3.5;
  read(100, {0}, own);
  const ShipState& s = ships[0].state;
  EXPECT_EQ(s.cannons_port[0].reload, 7.5);
  EXPECT_EQ(s.captain.hp, 55.0);
  ASSERT_EQ(s.crew.size(), 2u);
  EXPECT_EQ(s.crew[0].hp, 0.0) << "the fallen keep their places until the battle is over";
  EXPECT_EQ(s.crew[1], (Fighter{20.0, Weapon::RIFLE}));
  EXPECT_EQ(s.eliminations, 4);
  EXPECT_EQ(s.combat_timer, 3.5) << "by which the music knows a fight";
  EXPECT_NEAR(sea.loot.progress_of(ships[0]), 0.5, 1e-6);
  EXPECT_EQ(fleet.told_in_full(), 0);
  fleet.move();
  EXPECT_EQ(ships[0].pos2(), engine::Vec2(1.0f, 2.0f));

  own.pos = {100.0f, 0.0f};
  know(1, record(130.0, 300.0));
  know(0, record(110.0, 300.0));
  read(102, {0, 1}, own);
  fleet.move();
  EXPECT_NEAR(ships[0].pos2().x, 100.0, 0.01);
  sea.sim.replica_tick(0.0);  // now the other one is found beside it
  for (int i = 0; i < 10; ++i) fleet.move();
  EXPECT_NE(ships[0].pos2().x, 100.0f) << "the two are shown at the same time";
}

}  // namespace
}  // namespace kav
