#include "game/naval/show/upgrade_bursts.h"

#include <gtest/gtest.h>

#include "tests/game/naval/show/shown_sea.h"

namespace kav {
namespace {

struct Finds : ShownSea {
  Finds() : ShownSea(2) { bursts.listen(events); }

  void improve(Ship& ship, const SlotKey& slot) { events.upgraded.emit({ship, {}, {slot, 0, 2}}); }
  void improve_in_battle(Ship& ship) {  // its hull and a gun
    ship.locked = true;
    improve(ship, {SlotKind::PORT, 0});
    events.leveled_up.emit(ship, 2);
  }
  void pass(double dt) {
    frame(dt);
    bursts.frame(dt);
  }
  int started() { return fx.governor().given(FxGovernor::Answer::YES); }

  UpgradeBursts bursts{match_fx, sim, fleet, no_models()};
};

TEST(UpgradeBursts, ComeOneAfterAnotherAndNeverLate) {
  Finds sea;
  Ship &ship = *sea.sim.player(), &other = *sea.sim.ship_by_id(1);
  for (int i = 0; i < 17; ++i) sea.improve(ship, {SlotKind::CREW, i % 10});
  EXPECT_EQ(sea.bursts.waiting(ship), 16u);
  sea.improve(other, {SlotKind::PLATING});
  sea.pass(0.01);
  EXPECT_EQ(sea.bursts.waiting(ship), 15u);
  EXPECT_EQ(sea.bursts.waiting(other), 0u) << "each ship has a row of its own";
  sea.pass(0.1);
  EXPECT_EQ(sea.bursts.waiting(ship), 15u);
  sea.pass(0.06);
  EXPECT_EQ(sea.bursts.waiting(ship), 14u);
  sea.pass(2.4);
  EXPECT_EQ(sea.bursts.waiting(ship), 0u) << "too old to tell of a find";

  for (int i = 0; i < 3; ++i) sea.improve(ship, {SlotKind::CREW, i});
  ship.state.alive = false;
  sea.pass(0.01);
  EXPECT_EQ(sea.bursts.waiting(ship), 0u) << "nothing shines on a wreck";
}

TEST(UpgradeBursts, WaitUntilADeckBattleIsOver) {
  Finds sea;
  Ship& ship = *sea.sim.player();
  sea.improve_in_battle(ship);
  sea.pass(BATTLE_OUTRO_S);
  EXPECT_EQ(sea.started(), 0);
  ship.locked = false;
  sea.pass(0.01);
  EXPECT_EQ(sea.started(), 2) << "the new hull and the gun";
}

// Whoever wins by boarding finds much aboard.
TEST(UpgradeBursts, NoneShinesInTheVictorysPicture) {
  Finds sea;
  Ship& ship = *sea.sim.player();
  sea.improve_in_battle(ship);
  sea.sim.referee.eliminate(*sea.sim.ship_by_id(1), &ship, Cause::BOARDED);
  sea.step();
  ASSERT_TRUE(sea.sim.referee.match_over());
  const int before = sea.started();
  ship.locked = false;
  sea.pass(0.01);
  EXPECT_EQ(sea.started(), before);
}

TEST(UpgradeBursts, ShineWhereThePieceIs) {
  Finds sea;
  Ship& ship = *sea.sim.player();
  sea.scene.camera.pos = ship.position() + engine::Vec3(0.0f, 10.0f, 40.0f);
  struct Case {
    SlotKey slot;
    std::size_t bursts;
  };
  for (const Case& c : {Case{{SlotKind::PORT, 0}, 1}, {{SlotKind::PLATING}, 4}, {{SlotKind::SPYGLASS}, 1}}) {
    sea.fx.frame(20.0);  // what was there is gone
    const auto live = [&] {
      sea.fx.frame(0.0);
      return sea.fx.governor().live();
    };
    ASSERT_EQ(live(), 0);
    sea.improve(ship, c.slot);
    sea.pass(0.2);
    const int parts = live();
    EXPECT_GT(parts, 0);
    EXPECT_EQ(static_cast<std::size_t>(parts) % c.bursts, 0u);
  }
}

}  // namespace
}  // namespace kav
