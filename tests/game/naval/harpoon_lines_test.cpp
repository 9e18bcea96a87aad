#include "game/naval/harpoon_lines.h"

#include <gtest/gtest.h>

#include "game/rules/kav_rules.h"

namespace kav {
namespace {

// Two ships side by side, 40 m apart, and a third one out of the way. Nobody sails.
class Lines : public testing::Test {
 protected:
  Ship ship_at(int id, const engine::Vec2& pos) {
    Ship ship(Rules::new_ship(id, "Test", Controller::BOT), models);
    ship.state.harpoons = {{.level = 1}, {.level = 3}};
    ship.teleport(pos, 0.0);
    return ship;
  }
  void hook(Ship& attacker, Ship& victim, int launcher = 0) {
    lines.attach(attacker, victim, launcher, victim.position(), now);
  }
  // Returns whether a pair came close enough to board.
  bool reel(double seconds) {
    bool boards = false;
    for (int i = 0; i < std::lround(seconds / STEP); ++i) boards |= !lines.reel(STEP, now += STEP).empty();
    return boards;
  }

  const Models models{engine::Value()};
  Ship tower = ship_at(0, {0.0f, 0.0f}), towed = ship_at(1, {40.0f, 0.0f}), third = ship_at(2, {0.0f, 900.0f});
  HarpoonLines lines;
  double now = 0.0;
};

TEST_F(Lines, PullTheVictimMoreThanTheAttacker) {
  hook(tower, towed);
  reel(2.0);
  const double reeled = 2.0 * HARPOON.reel[1];
  EXPECT_NEAR(tower.pos2().x, 0.3 * reeled, 1e-3);
  EXPECT_NEAR(towed.pos2().x, 40.0 - 0.7 * reeled, 1e-3);
  EXPECT_NEAR(lines.lines()[0].length, 40.0 - reeled, 1e-3);
}

TEST_F(Lines, KeepAVictimFromComingCloserByItself) {
  hook(tower, towed);
  reel(1.0);
  const double length = lines.pairs()[0].sep;
  towed.shift({-10.0f, 0.0f});
  reel(STEP);
  EXPECT_NEAR(engine::distance(tower.pos2(), towed.pos2()), length - HARPOON.reel[1] * STEP, 1e-3);
}

TEST_F(Lines, OfOnePairReelTogetherAndSlowlyAgainstAFleeingVictim) {
  hook(tower, towed, 0);
  hook(tower, towed, 1);
  ASSERT_EQ(lines.pairs().size(), 1u);
  reel(STEP);
  EXPECT_NEAR(lines.pairs()[0].reel, 1.675, 1e-9);
  towed.set_yaw(engine::PI / 2.0);  // away from the tower
  towed.throttle = 3;
  reel(STEP);
  EXPECT_NEAR(lines.pairs()[0].reel, 0.8375, 1e-9);
  towed.cutting = true;  // who cuts doesn't flee
  reel(STEP);
  EXPECT_NEAR(lines.pairs()[0].reel, 1.675, 1e-9);
}

TEST_F(Lines, LeadToBoardingAfterFiveSecondsAtTheEarliest) {
  towed.teleport({14.0f, 0.0f}, 0.0);
  hook(tower, towed);
  const double gap = hull_gap(tower, towed);
  ASSERT_LT(gap, HARPOON.board_gap + 2.0);
  EXPECT_FALSE(reel(4.9));
  EXPECT_NEAR(hull_gap(tower, towed), std::min(gap, HARPOON.board_gap), 1e-3);  // and no closer until then
  EXPECT_TRUE(reel(0.2));
}

TEST_F(Lines, StallWhenTheTowedShipHitsItsTower) {
  hook(tower, towed);
  EXPECT_EQ(lines.stall(tower, towed, now), 0.0);
  EXPECT_EQ(lines.stall(third, tower, now), 0.0);
  for (const double seconds : {1.0, 2.0, 2.5}) EXPECT_DOUBLE_EQ(lines.stall(towed, tower, now), seconds);
  reel(2.4);
  EXPECT_EQ(towed.pos2().x, 40.0f);
  reel(0.2);
  EXPECT_LT(towed.pos2().x, 40.0f);
}

TEST_F(Lines, AreCutWeakestFirst) {
  hook(tower, towed, 1);
  hook(third, towed, 0);
  towed.cutting = true;
  const double seconds = HARPOON.line_hp[1] / Rules::cut_rate(towed.state);
  EXPECT_TRUE(lines.cut(seconds - 0.1, now).empty());
  const auto cut = lines.cut(0.2, now);
  ASSERT_EQ(cut.size(), 1u);
  EXPECT_EQ(cut[0].attacker, &third);
  EXPECT_FALSE(lines.linked(third, towed));
  EXPECT_TRUE(towed.cutting);  // there is another line
  EXPECT_LT(lines.lines()[0].hp, lines.lines()[0].hp_max);
  EXPECT_EQ(lines.cut(1000.0, now).size(), 1u);
  EXPECT_FALSE(towed.cutting);
}

TEST_F(Lines, MayHoldAndNoMoreAndDrawFasterForALearner) {
  towed.teleport({10.0f, 0.0f}, 0.0);
  lines.attach_holding(tower, towed, 0, towed.position(), 60.0, now);
  EXPECT_FALSE(reel(10.0));
  EXPECT_EQ(towed.pos2().x, 10.0f);
  EXPECT_EQ(lines.status(towed, now).eta_board, engine::INF);
  towed.cutting = true;
  EXPECT_EQ(lines.cut(60.0 / Rules::cut_rate(towed.state), now).size(), 1u);

  third.reel_factor = 3.0;
  third.teleport({10.0f, 60.0f}, 0.0);
  hook(third, towed);
  reel(2.0);
  EXPECT_NEAR(lines.lines()[0].length, 60.0 - 2.0 * 3.0 * HARPOON.reel[1], 1e-3);
}

TEST_F(Lines, TellWhoHoldsWhom) {
  hook(tower, towed);
  EXPECT_TRUE(lines.held(towed) && !lines.held(tower));
  EXPECT_TRUE(lines.held_by(towed, tower) && !lines.held_by(towed, third) && !lines.held_by(tower, towed));
  EXPECT_TRUE(lines.held_by_other(towed, third) && !lines.held_by_other(towed, tower));
  EXPECT_TRUE(lines.linked(towed, tower) && !lines.linked(third, tower));
  EXPECT_EQ(lines.launchers_in_use(tower), 1u);
  towed.locked = true;
  lines.drop_idle();
  EXPECT_TRUE(lines.lines().empty() && lines.pairs().empty());
}

TEST_F(Lines, SumUpForTheirVictim) {
  const LineStatus none = lines.status(towed, now);
  EXPECT_EQ(none.count, 0);
  EXPECT_EQ(none.eta_board, engine::INF);
  EXPECT_EQ(none.eta_cut, engine::INF);

  third.teleport({52.0f, 0.0f}, 0.0);
  hook(tower, towed);
  hook(third, towed);
  reel(2.0);
  const LineStatus held = lines.status(towed, now);
  EXPECT_EQ(held.count, 2);
  EXPECT_NEAR(held.eta_board, 3.0, 1e-6) << "the third one boards first, but not before its line is old enough";
  EXPECT_NEAR(held.eta_cut, 2.0 * HARPOON.line_hp[1] / Rules::cut_rate(towed.state), 1e-6);
  EXPECT_EQ(lines.status(tower, now).lines_out, 1);

  towed.state.captain.hp = 0.0;
  towed.state.crew.clear();
  EXPECT_EQ(lines.status(towed, now).eta_cut, engine::INF);
}

}  // namespace
}  // namespace kav
