#include "game/naval/show/look_cues.h"

#include <gtest/gtest.h>

#include "tests/game/naval/show/shown_sea.h"

namespace kav {
namespace {

struct CuedSea : ShownSea {
  explicit CuedSea(int ships, const Models& models = with_looks())
      : ShownSea(ships), cues(scene, sim, fleet, models, fx.governor(), nullptr) {
    for (Ship& ship : sim.ships()) {
      ship.state.looks[0] = 1;
      place(ship, {0.0f, -40.0f * static_cast<float>(1 + ship.id())});  // ahead of the camera, one behind the other
    }
  }
  void pass(double seconds, double speed = 0.0) {
    Ship& ship = *sim.player();
    for (double t = 0.0; t < seconds; t += STEP) {
      ship.teleport(ship.pos2() + ship.heading() * static_cast<float>(speed * STEP), ship.yaw());
      ship.speed = speed;
      frame(STEP, 1);
      cues.frame(STEP, *sim.player());
    }
  }
  std::vector<int> shown(double after_s = 2.0) {
    pass(after_s);
    std::vector<int> ids;
    for (const Ship& ship : sim.ships()) {
      if (cues.shown(ship) > 0.0) ids.push_back(ship.id());
    }
    return ids;
  }

  LookCues cues;
};

TEST(LookCues, GrowWithTheShip) {
  struct Row {
    Look look;
    int level;
    bool lite;
    FxLevel expected;
  };
  for (const Row& row :
       {Row{Look::DAVY_JONES, 0, true, {0.4, 0.48, 3.15, 1}}, Row{Look::KRAKEN, 9, false, {1.0, 1.0, 9.0, 7}},
        Row{Look::KRAKEN, 1, false, {0.4, 0.88, 4.5, 3, 1.3}}, Row{Look::KRAKEN, 4, true, {1.0, 0.8, 6.3, 4}}}) {
    const FxLevel level = fx_level(row.look, row.level, row.lite);
    EXPECT_NEAR(level.size, row.expected.size, 1e-9);
    EXPECT_NEAR(level.dens, row.expected.dens, 1e-9);
    EXPECT_NEAR(level.life, row.expected.life, 1e-9);
    EXPECT_EQ(level.strands, row.expected.strands);
    EXPECT_EQ(level.ooze, row.expected.ooze);
  }
}

TEST(LookCues, OnlyTheShipsThatMatterMostHaveThem) {
  CuedSea sea(12);
  sea.sim.ships()[1].state.looks[0] = 0;
  EXPECT_EQ(sea.shown(), (std::vector{0, 2, 3, 4})) << "number 1 is classic";
  sea.cues.apply_quality({.most = 6});
  EXPECT_EQ(sea.shown(), (std::vector{0, 2, 3, 4, 5, 6}));

  sea.scene.camera.forward = {0.0f, 0.0f, 1.0f};
  EXPECT_EQ(sea.shown(), (std::vector{0, 2, 3, 4})) << "the last two places are only for those in view";
  sea.scene.camera.pos.z = -700.0f;
  EXPECT_EQ(sea.shown(0.2).size(), 6u) << "the next have to wait until the others have faded";
  EXPECT_EQ(sea.shown(), (std::vector{6, 7, 8, 9, 10, 11})) << "the player's own is too far away";
  sea.cues.apply_quality({.most = 1, .own_only = true});
  EXPECT_EQ(sea.shown(), std::vector<int>());
  sea.scene.camera.pos.z = -300.0f;
  EXPECT_EQ(sea.shown(), std::vector{0});
  sea.sim.referee.eliminate(*sea.sim.player(), nullptr, Cause::SUNK);
  sea.sim.referee.end_step();
  EXPECT_EQ(sea.shown(), std::vector<int>());
}

TEST(LookCues, GoWithLooksThatAreDrawn) {
  CuedSea sea(2, no_models());
  EXPECT_EQ(sea.shown(), std::vector<int>());
}

TEST(LookCues, StayWithAShipThatIsHardlyFartherThanAnother) {
  CuedSea sea(6);
  EXPECT_EQ(sea.shown(), (std::vector{0, 1, 2, 3}));
  sea.place(sea.sim.ships()[5], {100.0f, -100.0f});
  EXPECT_EQ(sea.shown(), (std::vector{0, 1, 2, 3})) << "at 160 m against 141";
  sea.place(sea.sim.ships()[5], {60.0f, -100.0f});
  EXPECT_EQ(sea.shown(), (std::vector{0, 1, 2, 5}));
}

TEST(LookCues, LieAroundASlowShipAndBehindAFastOne) {
  CuedSea sea(1);
  Ship& ship = *sea.sim.player();
  const auto& around = sea.instances("CueRings");
  const auto& behind = sea.instances("CueTrails");
  sea.pass(2.0);
  EXPECT_EQ(around.size(), 1u);
  EXPECT_TRUE(behind.empty());

  sea.pass(12.0, 10.0);
  EXPECT_TRUE(around.empty());
  const double life = fx_level(Look::KRAKEN, 1).life;
  EXPECT_NEAR(static_cast<double>(behind.size()), life / 0.3, 2.0) << "a piece for each 0.3 s of its life";
  for (std::size_t i = 1; i < behind.size(); ++i) {
    EXPECT_EQ(behind[i].transform[0], behind[i - 1].transform[3] * engine::Vec4(1, 1, 1, 0)) << "without a gap";
  }

  sea.place(ship, {200.0f, -40.0f});
  sea.pass(STEP);
  EXPECT_TRUE(behind.empty()) << "nothing leads over the sea to where it was";

  ship.state.looks[0] = 2;
  sea.pass(4.0, 10.0);
  EXPECT_EQ(behind.size() % 4, 0u) << "fog lies in layers over the light";
  ship.state.looks[0] = 0;
  sea.pass(1.0);
  EXPECT_TRUE(behind.empty());
}

}  // namespace
}  // namespace kav
