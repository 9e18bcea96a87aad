#include "tests/game/bots/bot_test.h"
#include "tests/game/rules/ships.h"

namespace kav::bots {
namespace {

class IdlingTest : public BotTest {
 protected:
  IdlingTest() : BotTest(Mode::BR, {{{-300.0f, 0.0f}, 60.0}, {{500.0f, 0.0f}, 60.0}}) {
    storm_at(0.2 * storm_seconds(Mode::BR));
    for (const LootEntity& crate : sea.loot.entities()) sea.loot.claim(crate.id, third.id());
    place(ship, {-50.0f, 0.0f});
  }
};

TEST_F(IdlingTest, CampsAtTheNearestIslandOutOfTheWayOfWhomHeFled) {
  look_around();
  EXPECT_EQ(b.activity, Activity::CAMP);
  EXPECT_EQ(b.camp, 0);

  enemy.state.cannons_port = enemy.state.cannons_starboard = slots({4, 4, 4, 4});
  struct Case {
    std::string_view why;
    Vec2 enemy, ship;  // when he is out of danger
  };
  for (const Case& c : {Case{"the enemy lies before it", {-190.0f, 0.0f}, {0.0f, 0.0f}},
                        {"the enemy would be there first", {-300.0f, 250.0f}, {0.0f, 0.0f}},
                        {"the enemy is close to it", {-300.0f, -210.0f}, {-140.0f, 120.0f}}}) {
    SCOPED_TRACE(c.why);
    place(ship, {-50.0f, 0.0f});
    place(enemy, {-190.0f, 0.0f});
    look_around();
    EXPECT_EQ(b.activity, Activity::FLEE);
    place(enemy, c.enemy);
    place(ship, c.ship);
    look_around(12.0);
    EXPECT_EQ(b.activity, Activity::CAMP);
    EXPECT_EQ(b.camp, 1);
  }
}

TEST_F(IdlingTest, AnIslandThatHeHasLeftIsFreeForOthers) {
  look_around();
  ASSERT_EQ(b.camp, 0);
  place(ship, {500.0f, 100.0f});
  b.idle_s = 0.0;
  look_around();
  ASSERT_EQ(b.camp, 1);

  Brain other{sim.ships()[0], Character{}};
  place(other.ship, {180.0f, 0.0f});  // nearer to the one where somebody camps
  captain.decide(other, 0.5);
  EXPECT_EQ(other.camp, 0);
}

TEST_F(IdlingTest, TwoWhoCampTogetherSailRoundTheirIslandAndNeverLieStill) {
  const Vec2 island{-300.0f, 0.0f};
  Brain other{sim.ships()[0], Character{}};
  place(other.ship, ship.pos2() + Vec2(0.0f, 20.0f));
  const auto sail = [&](double seconds) {
    for (int step = 0; step < std::lround(seconds / STEP); ++step) {
      guild.now += STEP;
      for (Brain* brain : {&b, &other}) {
        if (step % 15 == 0) captain.decide(*brain, 0.5);
        captain.steer(*brain, STEP);
      }
      sim.tick(STEP);
    }
  };
  sail(60.0);  // until they are there
  double way_round = 0.0;
  for (int i = 0; i < 20; ++i) {
    const std::array before{ship.pos2(), other.ship.pos2()};
    sail(10.0);
    EXPECT_GT(engine::distance(ship.pos2(), before[0]), 30.0);
    EXPECT_GT(engine::distance(other.ship.pos2(), before[1]), 30.0);
    way_round += engine::exact::signed_angle(before[0] - island, ship.pos2() - island);
  }
  EXPECT_EQ(b.camp, 0);
  EXPECT_EQ(other.camp, 0);
  EXPECT_GT(way_round, engine::TAU);
}

}  // namespace
}  // namespace kav::bots
