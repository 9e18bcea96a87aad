#include "game/tutorial/tutorial_sea.h"

#include <gtest/gtest.h>

#include "tests/game/tutorial/first_voyage.h"

namespace kav {
namespace {

using engine::Vec2;
using News = LessonNews;
using enum LessonStep;

constexpr std::array STEPS{SAILS,   HELM,     LOOK,   LOOT,     CANNONS, UPGRADE,
                           HARPOON, BOARDING, SHIELD, SPYGLASS, STORM,   ONLINE};

double apart(const Ship& a, const Ship& b) { return engine::distance(a.pos2(), b.pos2()); }

// Does what the lesson that is on asks, and nothing else. False: he is stuck.
bool learn(FirstVoyage& v) {
  const LessonStep step = *v.current;
  const LessonPlace place = v.sea.place(step);
  const auto rest = [&] { v.stop(); };
  const auto fetch = [&](LessonPrize prize) {
    return v.until(
        90.0, [&] { return v.sea.loot().taken(prize); }, [&] { v.steer_to(v.sea.loot().find(prize)->pos2(), 2); });
  };
  const auto use = [&](SupplyAction action, News done) {
    return v.until(20.0, done, [&] {
      if (!v.player.state.use_kind) v.orders.use_supply(action);
    });
  };
  switch (step) {
    case SAILS:
      return v.sail_to(place) && v.until(
                                     20.0, [&] { return v.player.speed < 0.3; }, rest);
    case HELM:
      return v.sail_to(place);
    case LOOK:
      return apart(*place.target, v.player) < 150.0;
    case LOOT:
      return v.sail_to(engine::flat(place.pos), place.radius - 5.0) &&
             v.until(
                 20.0, [&] { return v.sea.loot().taken(LessonPrize::FIRST_GEAR); }, rest);
    case CANNONS: {
      std::array<bool, 2> fired{};
      const auto is_done = [&] { return fired[0] && fired[1] && v.heard(News::HIT); };
      return v.until(60.0, is_done, [&] {
        v.orders.steer(1, 1.0);  // on a circle, so that both sides come to bear
        for (const Side side : {Side::PORT, Side::STARBOARD}) {
          for (Ship* target : {place.target, place.other}) {
            fired[static_cast<std::size_t>(side)] |= v.orders.fire(side, {.ship = target}) == OrderRefusal::NONE;
          }
        }
      });
    }
    case UPGRADE:
      return fetch(LessonPrize::CANNON) && fetch(LessonPrize::LEVEL_UP) && v.player.state.level == 2;
    case HARPOON:
      return v.harpoon(*place.target) && v.until(30.0, News::HOOKED_YOU, rest) &&
             v.sea.place(HARPOON).target == &v.sea.instructor() &&
             v.until(30.0, News::CUT_FREE, [&] { v.orders.cut(true); });
    case BOARDING:
      return v.harpoon(*place.target) && v.until(60.0, News::BOARDED, rest) &&
             v.until(10.0, [&] { return !v.boarding.is_active(v.player); });
    case SHIELD:
      return fetch(LessonPrize::SUPPLIES) &&
             v.until(
                 20.0, [&] { return v.player.state.hull_hp < v.player.state.hull_max; }, rest) &&
             use(SupplyAction::SHIELD, News::SHIELD_USED) && use(SupplyAction::REPAIR, News::REPAIRED);
    case SPYGLASS:
      return v.sim.view.can_inspect(v.player, *place.target);
    case STORM:
      return v.until(
          90.0, [&] { return v.storm.distance_to_wall(v.player.pos2()) > 0.0; },
          [&] { v.steer_to(engine::flat(v.sea.place(STORM).pos)); });
    case ONLINE:
      return true;
  }
  return false;
}

TEST(TutorialSea, WhoDoesWhatIsAskedLearnsItAllWithinTenMinutesAndEverywhereAlike) {
  FirstVoyage a, b;
  for (const LessonStep step : STEPS) {
    for (FirstVoyage* v : {&a, &b}) {
      v->begin(step);
      ASSERT_TRUE(learn(*v)) << word(step);
    }
    EXPECT_EQ(a.digest(), b.digest()) << word(step);
  }
  EXPECT_LT(a.sim.match_time(), 600.0);
  EXPECT_FALSE(a.storm.enabled());
}

// As after a restart, or from the command line.
TEST(TutorialSea, EachLessonCanBeTheFirst) {
  for (const LessonStep step : STEPS) {
    FirstVoyage v;
    v.begin(step);
    EXPECT_TRUE(learn(v)) << word(step);
  }
}

// Who is deep in it sees no more of where its wall stands.
TEST(TutorialSea, ItsStormLiftsFromWhereTheShipIs) {
  FirstVoyage v;
  v.begin(LessonStep::STORM);
  v.player.teleport(v.storm.safe_center() + engine::Vec2(1000.0f, 0.0f), 0.0);
  v.begin(LessonStep::ONLINE);
  EXPECT_NEAR(v.storm.distance_to_wall(v.player.pos2()), 0.0, 100.0);
}

// Runs aground, rams, fires at whoever is near, hooks the wrong ship and uses up what he has.
void blunder(FirstVoyage& v, double rudder) {
  const auto never = [] { return false; };
  v.until(45.0, never, [&] {
    v.orders.steer(3, rudder);
    for (Ship* ship : v.sim.alive_ships()) {
      if (ship == &v.player) continue;
      v.orders.harpoon(ship);
      for (const Side side : {Side::PORT, Side::STARBOARD}) v.orders.fire(side, {.ship = ship});
    }
    for (const SupplyAction action : {SupplyAction::SHIELD, SupplyAction::REPAIR}) {
      if (!v.player.state.use_kind) v.orders.use_supply(action);
    }
  });
  v.player.state.hull_hp = 0.0;
  v.sim.referee.eliminate(v.player, nullptr, Cause::WRECKED);
  v.step();
}

TEST(TutorialSea, WhoDoesEverythingWrongIsNeverStuck) {
  for (const double rudder : {-0.1, 0.0, 0.1}) {
    for (const LessonStep step : STEPS) {
      FirstVoyage v;
      v.begin(step);
      blunder(v, rudder);
      ASSERT_TRUE(v.player.afloat() && v.sea.instructor().afloat());
      EXPECT_TRUE(learn(v)) << word(step) << rudder;
    }
  }
}

TEST(TutorialSea, WhoSkipsALessonHasWhatItWouldHaveBrought) {
  FirstVoyage v;
  for (const LessonStep step : STEPS) {
    v.begin(step);
    v.sea.skip(step);
  }
  EXPECT_EQ(v.player.state.level, 2);
  EXPECT_EQ(Rules::supplies_total(v.player.state), 4);
}

// Neither the instructor's harpoon nor his guns follow him into the next one.
TEST(TutorialSea, WhoSkipsALessonIsLeftInPeace) {
  for (const auto& [step, warned_s] : {std::pair(HARPOON, 0.0), {SHIELD, 0.0}, {SHIELD, 2.7}}) {  // then balls fly
    FirstVoyage v;
    int blows = 0;
    v.events.ship_hit.connect([&](const Hit&) { ++blows; });
    v.begin(step);
    if (step == HARPOON) {
      ASSERT_TRUE(v.harpoon(*v.sea.place(HARPOON).target));
      ASSERT_TRUE(v.until(10.0, [&] { return v.combat.lines().empty(); }));
    }
    v.sea.skip(step);
    if (step == SHIELD) ASSERT_TRUE(v.until(10.0, News::VOLLEY_SOON));
    v.run(warned_s);
    v.begin(SPYGLASS);
    v.run(15.0);
    EXPECT_EQ(v.heard(News::HOOKED_YOU), 0);
    EXPECT_EQ(blows, 0) << word(step) << warned_s;
  }
}

// He comes from looting: his bow on a beach, or the beach abeam.
TEST(TutorialSea, NoBeachKeepsHimFromFiringToBothSides) {
  for (int i = 0; i < 12; ++i) {
    FirstVoyage v;
    const IslandInfo& island = v.world.islands()[0];
    const Vec2 outward = engine::exact::turned({1.0f, 0.0f}, engine::TAU * i / 12);
    v.player.teleport(island.pos + outward * static_cast<float>(island.radius + 8.0), 1.7 * i);
    v.begin(CANNONS);
    const LessonPlace place = v.sea.place(CANNONS);
    const auto off_bow = [&](const Ship& target) {
      return engine::degrees(engine::exact::signed_angle(v.player.heading(), target.pos2() - v.player.pos2()));
    };
    const double port = off_bow(*place.target), starboard = off_bow(*place.other);
    bool bear = false;
    for (double turn = -84.0; turn <= 84.0; turn += 12.0) {
      bear |=
          std::abs(port - turn + 90.0) < CANNON.beam_arc_deg && std::abs(starboard - turn - 90.0) < CANNON.beam_arc_deg;
    }
    EXPECT_TRUE(bear) << i << ": " << port << "°, " << starboard << "°";
    for (const Ship* target : {place.target, place.other}) EXPECT_LT(apart(*target, v.player), 150.0) << i;
  }
}

// --- what the instructor does -----------------------------------------------------------------------------

TEST(TutorialSea, TheInstructorKeepsToHisSide) {
  FirstVoyage v;
  v.begin(LOOK);
  const auto to_starboard = [&] {
    return glm::dot(v.sea.instructor().pos2() - v.player.pos2(), v.player.beam(Side::STARBOARD)) > 0.0f;
  };
  const bool side = to_starboard();
  for (const int throttle : {0, 2}) {
    for (int i = 0; i < 10; ++i) {
      v.orders.steer(throttle, 0.0);
      v.run(1.0);
      EXPECT_EQ(to_starboard(), side);
      EXPECT_NEAR(apart(v.sea.instructor(), v.player), 70.0, 30.0);
    }
  }
}

TEST(TutorialSea, TheInstructorCatchesUpWhereNobodySeesIt) {
  struct Case {
    float astern;  // of the player, who looks ahead
    bool looks_back, jumps;
  };
  for (const Case& c :
       {Case{100.0f, false, false}, {300.0f, false, true}, {300.0f, true, false}, {410.0f, true, true}}) {
    FirstVoyage v;
    v.begin(LOOK);
    Ship& instructor = v.sea.instructor();
    instructor.teleport(v.player.pos2() - v.player.heading() * c.astern, 0.0);
    if (c.looks_back) v.sea.player_looks = {v.player.pos2(), -v.player.heading()};
    const Vec2 before = instructor.pos2();
    v.step();
    EXPECT_EQ(engine::distance(before, instructor.pos2()) > 10.0, c.jumps) << c.astern << c.looks_back;
  }
}

TEST(TutorialSea, HisHarpoonFollowsTheLineThatSlipped) {
  FirstVoyage v;
  v.begin(HARPOON);
  ASSERT_TRUE(v.harpoon(*v.sea.place(HARPOON).target));
  const double hooked_at = v.sim.match_time();
  ASSERT_TRUE(v.until(10.0, [&] { return v.combat.lines().empty(); }));
  EXPECT_NEAR(v.sim.match_time() - hooked_at, 4.5, 0.1);
  ASSERT_TRUE(v.until(10.0, News::HOOKED_YOU));
  EXPECT_NEAR(v.sim.match_time() - hooked_at, 6.5, 0.1);
  EXPECT_FALSE(v.sea.hook_player()) << "twice";

  ASSERT_EQ(v.combat.lines().size(), 1u);
  EXPECT_EQ(v.combat.lines()[0].hp, 60.0);
  v.run(20.0);
  EXPECT_TRUE(v.combat.held(v.player)) << "it holds until it is cut";
  v.sea.end(HARPOON);
  EXPECT_FALSE(v.combat.held(v.player));
}

TEST(TutorialSea, WhoHasCutHisLineIsNotHookedAgain) {
  FirstVoyage v;
  v.begin(HARPOON);
  ASSERT_TRUE(learn(v));
  v.run(10.0);
  EXPECT_EQ(v.heard(News::HOOKED_YOU), 1);
}

// With a hull of 300 points, and supplies.
struct UnderFire : FirstVoyage {
  UnderFire() {
    player.state.hull_hp = player.state.hull_max = 300.0;
    events.ship_hit.connect([this](const Hit&) { blows.push_back(sim.match_time()); });
    begin(SHIELD);
    sea.skip(SHIELD);
  }
  std::vector<double> blows;
};
constexpr double VOLLEY_S = 3.4;  // from a warning to the last blow

TEST(TutorialSea, AVolleyHalvesTheHullAfterAWarning) {
  UnderFire v;
  ASSERT_TRUE(v.until(10.0, News::VOLLEY_SOON));
  const double warned_at = v.sim.match_time();
  EXPECT_NEAR(warned_at, 6.0, 0.1);
  v.run(VOLLEY_S);
  ASSERT_EQ(v.blows.size(), 3u);
  for (std::size_t i = 0; i < 3; ++i) {
    EXPECT_NEAR(v.blows[i] - warned_at, 2.5 + 0.55 + 0.12 * static_cast<double>(i), 2.0 * STEP);
  }
  EXPECT_NEAR(v.player.state.hull_hp, 150.0, 1e-6);

  v.player.state.shield = 100.0;  // raised too late, and yet he sees what it is worth
  v.run(3.0);
  EXPECT_NEAR(v.player.state.shield, 40.0, 1e-6);
  EXPECT_NEAR(v.player.state.hull_hp, 150.0, 1e-6);
  v.run(20.0);
  EXPECT_EQ(v.blows.size(), 6u) << "and no more";
}

TEST(TutorialSea, WhoHeedsTheWarningSeesHisShieldHoldBeforeAVolleyIsTooMuchForIt) {
  UnderFire v;
  ASSERT_TRUE(v.until(10.0, News::VOLLEY_SOON));
  v.run(1.0);  // until he has read it
  v.orders.use_supply(SupplyAction::SHIELD);
  ASSERT_TRUE(v.until(5.0, News::SHIELD_USED));
  const double raised = v.player.state.shield;
  EXPECT_TRUE(v.blows.empty());
  v.run(1.0);
  EXPECT_EQ(v.blows.size(), 3u);
  EXPECT_NEAR(v.player.state.shield, 0.4 * raised, 1e-6);
  EXPECT_EQ(v.player.state.hull_hp, 300.0);
  EXPECT_EQ(v.heard(News::VOLLEY_SOON), 2);
  v.run(VOLLEY_S);
  EXPECT_EQ(v.player.state.shield, 0.0);
  EXPECT_NEAR(v.player.state.hull_hp, 150.0 + 0.4 * raised, 1e-6) << "half, and what the shield has saved";
}

// --- boarding -----------------------------------------------------------------------------------------------

TEST(TutorialSea, WhoLosesABoardingIsFreeAndTriesAgainWithANewCrew) {
  FirstVoyage v;
  v.begin(BOARDING);
  Ship& target = *v.sea.place(BOARDING).target;
  ASSERT_TRUE(v.harpoon(target));
  ASSERT_TRUE(v.until(30.0, News::BOARDING, [&] { v.stop(); }));
  v.player.state.crew.clear();
  v.player.state.captain.hp = 1.0;
  target.state.captain.hp = 1000.0;
  ASSERT_TRUE(v.until(
      60.0, [&] { return !v.player.state.crew.empty(); },
      [&] { v.player.state.captain.hp = std::min(v.player.state.captain.hp, 1.0); }));
  ASSERT_TRUE(v.until(10.0, [&] { return !v.player.locked && !target.locked; }));
  EXPECT_TRUE(v.player.afloat());
  EXPECT_EQ(Rules::living_crew(v.player.state), Rules::caps(1).crew);

  v.news.clear();
  EXPECT_TRUE(learn(v));
}

TEST(TutorialSea, AnyTargetServesForABoarding) {
  FirstVoyage v;
  v.begin(CANNONS);
  Ship& wrong = *v.sea.place(CANNONS).target;
  v.begin(BOARDING);
  ASSERT_TRUE(v.harpoon(wrong));
  ASSERT_TRUE(v.until(60.0, News::BOARDED, [&] { v.stop(); }));
  v.run(5.0);
  EXPECT_FALSE(wrong.afloat());
}

TEST(TutorialSea, TheEyeIsFartherBehindALongerHull) {
  for (const auto& [level, metres] : {std::pair{1, 42.0}, {2, 56.0}, {3, 70.0}, {4, 84.0}}) {
    EXPECT_NEAR(eye_behind(level), metres, 1e-9);
  }
}

}  // namespace
}  // namespace kav
