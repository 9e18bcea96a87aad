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

}  // namespace
}  // namespace kav::bots
