#include "game/tutorial/tutorial_sea.h"

#include <gtest/gtest.h>

#include "tests/game/tutorial/first_voyage.h"

namespace kav {
namespace {

using engine::Vec2;
using News = LessonNews;
using enum LessonStep;

double apart(const Ship& a, const Ship& b) { return engine::distance(a.pos2(), b.pos2()); }

// Does what each lesson asks, and nothing else.
void sail_all(FirstVoyage& v, const std::function<void(LessonStep)>& learned) {
  Ship& player = v.player;
  v.begin(SAILS);
  ASSERT_TRUE(v.sail_to(v.sea.place(SAILS)));
  ASSERT_TRUE(v.until(
      20.0, [&] { return player.speed < 0.3; }, [&] { v.stop(); }));
  learned(SAILS);

  v.begin(HELM);
  ASSERT_TRUE(v.sail_to(v.sea.place(HELM)));
  learned(HELM);

  v.begin(LOOK);
  v.run(3.0);
  EXPECT_LT(apart(*v.sea.place(LOOK).target, player), 150.0);
  learned(LOOK);

  v.begin(LOOT);
  const LessonPlace cache = v.sea.place(LOOT);
  ASSERT_TRUE(v.sail_to(engine::flat(cache.pos), cache.radius - 5.0, 200.0));
  ASSERT_TRUE(v.until(20.0, News::LOOTED, [&] { v.stop(); }));
  EXPECT_TRUE(v.sea.loot().taken(LessonPrize::FIRST_GEAR));
  learned(LOOT);

  v.begin(CANNONS);
  const LessonPlace targets = v.sea.place(CANNONS);
  std::array<bool, 2> fired{};
  const auto fire = [&] {  // on a circle, so that both sides come to bear
    v.orders.steer(1, 1.0);
    for (const Side side : {Side::PORT, Side::STARBOARD}) {
      for (Ship* target : {targets.target, targets.other}) {
        fired[static_cast<std::size_t>(side)] |= v.orders.fire(side, {.ship = target}) == OrderRefusal::NONE;
      }
    }
  };
  const auto has_hit = [&] { return v.heard(News::HIT_PORT) + v.heard(News::HIT_STARBOARD) > 0; };
  ASSERT_TRUE(v.until(
      60.0, [&] { return fired[0] && fired[1] && has_hit(); }, fire));
  learned(CANNONS);

  v.begin(UPGRADE);
  for (const LessonPrize prize : {LessonPrize::CANNON, LessonPrize::LEVEL_UP}) {
    ASSERT_TRUE(v.sea.loot().find(prize));
    ASSERT_TRUE(v.until(
        90.0, [&] { return v.sea.loot().taken(prize); }, [&] { v.steer_to(v.sea.loot().find(prize)->pos2(), 2); }));
  }
  EXPECT_EQ(player.state.level, 2);
  EXPECT_TRUE(v.heard(News::LEVEL) && v.heard(News::UPGRADED));
  learned(UPGRADE);

  v.begin(HARPOON);
  ASSERT_TRUE(v.harpoon(*v.sea.place(HARPOON).target));
  ASSERT_TRUE(v.until(30.0, News::HOOKED_YOU, [&] { v.stop(); }));
  EXPECT_EQ(v.sea.place(HARPOON).target, &v.sea.instructor());
  ASSERT_TRUE(v.until(30.0, News::CUT_FREE, [&] { v.orders.cut(true); }));
  learned(HARPOON);

  v.begin(BOARDING);
  ASSERT_TRUE(v.harpoon(*v.sea.place(BOARDING).target));
  ASSERT_TRUE(v.until(60.0, News::BOARDED, [&] { v.stop(); }));
  ASSERT_TRUE(v.until(10.0, [&] { return !v.boarding.is_active(player); }));
  learned(BOARDING);

  v.begin(SHIELD);
  const auto use = [&](SupplyAction action) {
    return [&, action] {
      if (!player.state.use_kind) v.orders.use_supply(action);
    };
  };
  ASSERT_TRUE(v.until(
      60.0, [&] { return v.sea.loot().taken(LessonPrize::SUPPLIES); },
      [&] { v.steer_to(v.sea.loot().find(LessonPrize::SUPPLIES)->pos2(), 2); }));
  ASSERT_TRUE(v.until(20.0, News::VOLLEY, [&] { v.stop(); }));
  v.run(1.0);
  ASSERT_TRUE(v.until(20.0, News::SHIELD_USED, use(SupplyAction::SHIELD)));
  ASSERT_TRUE(v.until(20.0, News::REPAIRED, use(SupplyAction::REPAIR)));
  learned(SHIELD);

  v.begin(SPYGLASS);
  Ship& lookout = *v.sea.place(SPYGLASS).target;
  EXPECT_GT(apart(lookout, player), 300.0);
  ASSERT_TRUE(v.until(60.0, News::SPOTTED, [&] { v.sim.view.mark_spotted(lookout); }));
  learned(SPYGLASS);

  v.begin(STORM);
  EXPECT_TRUE(v.sim.is_in_storm(player));
  ASSERT_TRUE(v.until(90.0, News::STORM_IN, [&] { v.steer_to(engine::flat(v.sea.place(STORM).pos)); }));
  learned(STORM);

  v.begin(ONLINE);
  EXPECT_FALSE(v.storm.enabled());
  v.run(2.0);
  learned(ONLINE);
}

TEST(TutorialSea, WhoDoesWhatIsAskedLearnsItAllWithinTenMinutesAndEverywhereAlike) {
  std::array<std::vector<std::uint32_t>, 2> digests;
  for (auto& run : digests) {
    FirstVoyage v;
    std::vector<LessonStep> learned;
    sail_all(v, [&](LessonStep step) {
      learned.push_back(step);
      run.push_back(v.digest());
    });
    EXPECT_EQ(learned.size(), STEP_WORDS.size()) << "stuck after " << (learned.empty() ? "" : word(learned.back()));
    EXPECT_LT(v.sim.match_time(), 600.0);
  }
  EXPECT_EQ(digests[0], digests[1]);
}

}  // namespace
}  // namespace kav
