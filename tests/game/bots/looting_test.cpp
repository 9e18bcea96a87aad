#include "game/bots/looting.h"

#include "game/rules/kav_rules.h"
#include "tests/game/bots/bot_test.h"

namespace kav::bots {
namespace {

// The harbour brings no loot of its own, and no storm.
class LootingTest : public BotTest {
 protected:
  LootingTest() : BotTest(Mode::HARBOR, {{{0.0f, 0.0f}, 30.0}}) {
    place(ship, {0.0f, -300.0f});
    place(enemy, {0.0f, -320.0f});
  }

  int drop(const Vec2& pos, ItemType type, int level = 1) {
    const ItemRecord item = Items::make(type, 0, level);
    sea.loot.spawn_drops(pos, {&item, 1});
    return sea.loot.entities().back().id;
  }
  bool go(Brain& captain, double seconds = 0.5) {
    bool goes = false;
    for (double t = 0.0; t < seconds; t += 0.5) {
      guild.now += 0.5;
      goes = looting.go(captain, 0.5, Urgency::NONE);
    }
    return goes;
  }

  Helm helm{guild};
  Looting looting{guild, helm};
};

TEST_F(LootingTest, PrefersWhatHelpsTheShip) {
  EXPECT_FALSE(go(b));
  drop({0.0f, -280.0f}, ItemType::HULL_PLATING, 1);
  const int cannon = drop({0.0f, -200.0f}, ItemType::CANNON, 3);
  EXPECT_TRUE(go(b, 2.5));
  EXPECT_EQ(b.loot, cannon);
  ship.state.plating = 4;
  looting.release(b);
  sea.loot.claim(cannon, third.id());
  EXPECT_FALSE(go(b));  // what is left is of no use
}

TEST_F(LootingTest, AClaimHoldsWhileItsShipFloats) {
  Brain other(enemy, Character{});
  const int crate = drop({0.0f, -200.0f}, ItemType::CANNON);
  EXPECT_TRUE(go(other));
  EXPECT_EQ(sea.loot.entity(crate)->claimed_by, enemy.id());
  EXPECT_FALSE(go(b));
  enemy.state.alive = false;
  EXPECT_TRUE(go(b, 2.5));
  EXPECT_EQ(sea.loot.entity(crate)->claimed_by, ship.id());
}

TEST_F(LootingTest, GivesUpWhatHeCantCatchForAWhile) {
  drop({0.0f, -290.0f}, ItemType::CANNON);
  EXPECT_TRUE(go(b, 15.0));
  EXPECT_FALSE(go(b, 1.0));
  EXPECT_FALSE(go(b, 38.0));
  EXPECT_TRUE(go(b, 4.0));
}

TEST_F(LootingTest, TurnsSharplyEnoughForWhatLiesAbeam) {
  const Vec2 crate{20.0f, -300.0f};
  sea.loot.spawn_crate_at(crate);
  ship.speed = 9.0;
  double nearest = engine::INF;
  for (int i = 0; i < 15 * 30; ++i) {
    if (i % 3 == 0) looting.go(b, 0.1, Urgency::NONE);
    helm.steer(b, STEP);
    ship.tick(STEP);
    nearest = std::min(nearest, engine::distance(ship.pos2(), crate));
  }
  EXPECT_LT(nearest, LOOT.pickup_radius);
}

TEST_F(LootingTest, EachCrateTakenMakesTheNextLessAttractive) {
  sea.loot.spawn_crate_at({0.0f, -100.0f});
  const int crate = sea.loot.entities().back().id;
  const int barrel = drop({0.0f, -280.0f}, ItemType::CANNON);
  EXPECT_TRUE(go(b));
  EXPECT_EQ(b.loot, crate);
  looting.release(b);
  b.crates_taken = 5;
  EXPECT_TRUE(go(b));
  EXPECT_EQ(b.loot, barrel);
}

}  // namespace
}  // namespace kav::bots
