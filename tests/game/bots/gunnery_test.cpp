#include "game/bots/gunnery.h"

#include "tests/game/bots/bot_test.h"
#include "tests/game/rules/ships.h"

namespace kav::bots {
namespace {

class GunneryTest : public BotTest {
 protected:
  GunneryTest() {
    place(ship, {0.0f, 0.0f});
    place(enemy, {100.0f, 0.0f});  // square to port
    ship.state.cannons_port = ship.state.cannons_starboard = slots({1, 1});
    b.activity = Activity::HUNT;
    b.target = &enemy;
  }

  bool fires() {
    const int before = guild.counts.broadsides;
    gunnery.fire(b);
    return guild.counts.broadsides > before;
  }
  void reload() { ship.state.cannons_port = ship.state.cannons_starboard = slots({1, 1}); }

  Helm helm{guild};
  Gunnery gunnery{guild, helm};
};

TEST_F(GunneryTest, TheCourseHoldsTheTargetInTheRing) {
  for (const auto& [distance, bend] : {std::pair{170.0f, 0.0},
                                       {220.0f, 25.0},
                                       {270.0f, 50.0},
                                       {369.0f, 50.0},
                                       {371.0f, 70.0},
                                       {120.0f, -25.0},
                                       {70.0f, -50.0},
                                       {30.0f, -50.0}}) {
    place(enemy, {distance, 0.0f});
    gunnery.circle(b, enemy, BOT.broadside_range);
    const double off = engine::degrees(engine::exact::signed_angle(b.course.goal - ship.pos2(), {1.0f, 0.0f}));
    EXPECT_NEAR(90.0 - std::abs(off), bend, 0.01) << distance;
  }
}

TEST_F(GunneryTest, ShowsTheSideWithMoreLoadedCannons) {
  const auto shown = [&] {
    gunnery.lie_abeam(b, enemy);
    const Vec2 course = b.course.goal - ship.pos2();
    return engine::cross(course, enemy.pos2() - ship.pos2()) < 0.0 ? Side::PORT : Side::STARBOARD;
  };
  EXPECT_EQ(shown(), Side::PORT);
  ship.state.cannons_port[0].reload = 2.0;
  EXPECT_EQ(shown(), Side::STARBOARD);
  ship.state.cannons_port = slots({1});
  ship.state.cannons_starboard = slots({1, 1});
  ship.state.cannons_starboard[0].reload = 2.0;
  EXPECT_EQ(shown(), Side::STARBOARD);
}

TEST_F(GunneryTest, FiresOneSideAtATargetInRange) {
  EXPECT_TRUE(fires());
  EXPECT_FALSE(fires());  // starboard is loaded but looks the other way
  reload();
  place(enemy, {261.0f, 0.0f});
  EXPECT_FALSE(fires());
  place(enemy, {0.0f, 100.0f});
  EXPECT_FALSE(fires());
}

TEST_F(GunneryTest, AnswersAnAttackerForAWhile) {
  b.activity = Activity::LOOT;
  guild.now = 100.0;
  attack_by(enemy);
  for (const auto& [now, answers] : {std::pair{100.5, false}, {100.7, true}, {113.9, true}, {114.1, false}}) {
    guild.now = now;
    reload();
    EXPECT_EQ(fires(), answers) << now;
  }
}

TEST_F(GunneryTest, LetsASupplyFinish) {
  const auto use = [&](double left, bool calm) {
    reload();
    ship.state.use_kind = Supply::SHIELD_BIG;
    ship.state.use_s = 4.0;
    ship.state.use_t = 4.0 - left;
    b.use_was_calm = calm;
    b.use_at = guild.now;
  };
  use(1.0, true);
  EXPECT_FALSE(fires());
  use(2.0, true);
  EXPECT_TRUE(fires());
  EXPECT_FALSE(ship.state.use_kind);
  use(1.0, true);
  b.hit_at = guild.now + 0.5;  // he had thought himself safe
  EXPECT_TRUE(fires());
  use(1.0, false);
  EXPECT_FALSE(fires());
}

}  // namespace
}  // namespace kav::bots
