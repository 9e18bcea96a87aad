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
  place(enemy, {-190.0f, 0.0f});
  look_around();
  EXPECT_EQ(b.activity, Activity::FLEE);
  place(ship, {0.0f, 0.0f});
  look_around(12.0);
  EXPECT_EQ(b.activity, Activity::CAMP);
  EXPECT_EQ(b.camp, 1);
}

}  // namespace
}  // namespace kav::bots
