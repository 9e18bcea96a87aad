#include "game/bots/helm.h"

#include "tests/game/bots/bot_test.h"

namespace kav::bots {
namespace {

class HelmTest : public BotTest {
 protected:
  explicit HelmTest(const std::vector<std::pair<Vec2, double>>& islands = {}) : BotTest(Mode::BR, islands) {
    sea.events.collided.connect([this](const Impact&) { ++collisions; });
  }

  void set_level(Ship& s, int level) {
    s.state.level = level;
    s.refresh();
  }

  // Lets ships sail for their goals, which are renewed as often as a captain decides. Ends early at a goal.
  struct Voyage {
    Brain& b;
    Vec2 goal;
  };
  bool sail(std::vector<Voyage> voyages, double seconds) {
    const int steps_to_decide = 15;
    for (int step = 0; step < std::lround(seconds / STEP); ++step) {
      for (const auto& [captain, goal] : voyages) {
        if (step % steps_to_decide == 0) {
          helm.check_progress(captain, 0.5, false);
          helm.look_ahead(captain, 0.5);
          if (captain.unstick_s <= 0.0) helm.sail_to(captain, goal, 3);
        }
        helm.steer(captain, STEP);
        if (engine::distance(captain.ship.pos2(), goal) < 20.0) return true;
      }
      sim.tick(STEP);
    }
    return false;
  }

  Helm helm{guild};
  int collisions = 0;
};

class IslandHelmTest : public HelmTest {
 protected:
  IslandHelmTest() : HelmTest({{{0.0f, 0.0f}, 40.0}, {{1000.0f, 0.0f}, 250.0}, {{0.0f, 130.0f}, 30.0}}) {}
};

TEST_F(HelmTest, TheRudderFollowsTheSteerPoint) {
  place(ship, {0.0f, 0.0f});
  for (const auto& [off_bow, rudder] :
       {std::pair{0.0, 0.0}, {-9.0, -0.5}, {9.0, 0.5}, {-18.0, -1.0}, {40.0, 1.0}, {-179.0, -1.0}, {0.2, 0.0}}) {
    // Starboard, where the rudder is positive, is toward −x.
    helm.sail_to(b, engine::exact::heading(engine::radians(-off_bow)) * 200.0f, 3);
    helm.steer(b, STEP);
    EXPECT_NEAR(ship.rudder, rudder, 1e-3) << off_bow;
    EXPECT_EQ(ship.throttle, std::abs(off_bow) > 110.0 ? 2 : 3) << off_bow;
  }
}

TEST_F(HelmTest, BrakesInTimeForAStop) {
  place(ship, {0.0f, 0.0f});
  ship.speed = 13.0;
  for (const auto& [distance, throttle] : {std::pair{65.0f, 3}, {64.0f, 1}, {26.0f, 1}, {25.0f, 0}}) {
    helm.stop_at(b, {0.0f, distance}, 4.0, 3);
    helm.steer(b, STEP);
    EXPECT_EQ(ship.throttle, throttle) << distance;
  }
}

TEST_F(HelmTest, GoalsStayOnTheMapAndMustBePlaces) {
  helm.sail_to(b, {5000.0f, 0.0f}, 3);
  EXPECT_EQ(b.course.goal, Vec2(4120.0f, 0.0f));
  helm.sail_to(b, {std::nanf(""), 0.0f}, 3);
  helm.steer(b, STEP);
  EXPECT_EQ(ship.throttle, 0);
  EXPECT_EQ(ship.rudder, 0.0);
}

TEST_F(IslandHelmTest, SlowsDownBeforeAShore) {
  const Chart chart(guild);
  place(ship, {0.0f, -200.0f});
  const double measured = chart.free_water(ship, engine::INF);
  for (const auto& [level, free, limit] : {std::tuple{1, 36.0, 3}, {1, 35.0, 2}, {1, 15.0, 0}}) {
    set_level(ship, level);
    place(ship, {0.0f, static_cast<float>(-200.0 + measured - free)});
    ship.speed = 13.0;
    helm.look_ahead(b, 0.5);
    EXPECT_EQ(b.course.throttle_limit, limit) << level << " " << free;
  }
}

// From right beside one, whatever way the bow points, with other islands around.
TEST_F(IslandHelmTest, FindsItsWayRoundIslandsWithoutTouchingOne) {
  for (const int level : {1, 4}) {
    set_level(ship, level);
    for (const Vec2& goal : {Vec2{0.0f, -300.0f}, Vec2{300.0f, 60.0f}, Vec2{-250.0f, 250.0f}}) {
      for (double yaw = 0.0; yaw < engine::TAU; yaw += engine::TAU / 8.0) {
        place(ship, {0.0f, static_cast<float>(40.0 + ship.radius() + 5.0)}, yaw);
        b.progress = {.last = ship.pos2()};
        EXPECT_TRUE(sail({{b, goal}}, 90.0)) << level << " " << goal.x << " " << yaw;
      }
    }
  }
  EXPECT_EQ(collisions, 0);
  EXPECT_EQ(guild.counts.unsticks, 0);
}

// The shorter way round would sweep across the island.
TEST_F(IslandHelmTest, TurnsRoundInFreeWater) {
  for (const float shore : {12.0f, 20.0f, 30.0f, 45.0f}) {
    for (const float side : {-1.0f, 1.0f}) {
      place(ship, {side * (40.0f + shore), -20.0f}, engine::PI);
      ship.speed = 13.0;
      b.progress = {.last = ship.pos2()};
      EXPECT_TRUE(sail({{b, {side * 20.0f, 400.0f}}}, 90.0)) << shore << " " << side;
    }
  }
  EXPECT_EQ(collisions, 0);
}

TEST_F(HelmTest, ShipsThatMeetHeadOnPassEachOther) {
  Brain other(enemy, Character{});
  place(ship, {0.0f, -300.0f});
  place(enemy, {2.0f, 300.0f}, engine::PI);
  sail({{b, {0.0f, 300.0f}}, {other, {0.0f, -300.0f}}}, 60.0);
  EXPECT_EQ(collisions, 0);
  EXPECT_GT(ship.pos2().y, enemy.pos2().y);
}

TEST_F(HelmTest, ShipsWithOneGoalDontStayAlongside) {
  Brain other(enemy, Character{});
  const float beside = static_cast<float>(ship.radius());
  place(ship, {beside, 0.0f});
  place(enemy, {-beside, 0.0f});
  for (int second = 0; second < 60; ++second) {
    sail({{b, {0.0f, 1500.0f}}, {other, {0.0f, 1500.0f}}}, 1.0);
    if (second >= 15) {
      EXPECT_GT(hull_gap(ship, enemy), 2.0) << second;
    }
  }
}

TEST_F(HelmTest, BacksOutWhenItMakesNoWay) {
  const auto push = [&](bool held) {  // against something that keeps the ship where it is
    for (double t = 0.0; t < 4.5; t += 0.5) {
      ship.speed = 5.0;
      helm.check_progress(b, 0.5, held);
    }
    return b.unstick_s > 0.0;
  };
  place(ship, {0.0f, 0.0f});
  helm.sail_to(b, {0.0f, 200.0f}, 3);
  EXPECT_FALSE(push(true));
  EXPECT_TRUE(push(false));
  helm.steer(b, STEP);
  EXPECT_EQ(ship.throttle, -1);
  for (int i = 0; i < 100; ++i) helm.steer(b, STEP);
  EXPECT_EQ(ship.throttle, 2);
  EXPECT_EQ(std::abs(ship.rudder), 1.0);
  for (int i = 0; i < 60; ++i) helm.steer(b, STEP);
  EXPECT_EQ(ship.throttle, 3);
}

}  // namespace
}  // namespace kav::bots
