/*
 * Checks the arithmetic of fighting and sailing: damage, reloading, harpoon lines, speed and
 * turning. Most cases set a few fields of a ship, call one rule and read back the result together
 * with the fields it changed. The combat timer links several of them: it stands at 999 on a new
 * ship, a cannon hit sets it to 0, and ticking the timers makes it grow. Exact comparison is used
 * where the numbers come out exactly, and a tiny tolerance where rounding may creep in.
 */
#include <gtest/gtest.h>

#include "engine/exact.h"
#include "tests/game/rules/ships.h"

namespace kav {
namespace {

constexpr double NEAR = 1e-9;

TEST(RulesDamage, PlatingCutsCannonBalls) {
  ShipState target = new_ship();
  target.plating = 4;
  // Plating 4 lets 35 % through: 117 * 0.35 = 40.95. Without a target, as in the last check, the
  // full damage is returned.
  EXPECT_NEAR(Rules::cannon_damage(4, &target), 40.95, NEAR);
  target.plating = 1;
  EXPECT_NEAR(Rules::cannon_damage(1, &target), 16.0, NEAR);
  EXPECT_EQ(Rules::cannon_damage(4), 117.0);
}

TEST(RulesDamage, TheShieldTakesAHitFirst) {
  struct Case {
    double shield, amount;
    double absorbed, hull, shield_left;
    bool broke;
  };
  for (const Case& c : {Case{20.0, 30.0, 20.0, 10.0, 0.0, true},
                        {20.0, 19.995, 19.995, 0.0, 0.0, true},  // next to nothing is no shield
                        {50.0, 30.0, 30.0, 0.0, 20.0, false},
                        {0.0, 30.0, 0.0, 30.0, 0.0, false},
                        {0.0, 999.0, 0.0, 300.0, 0.0, false}}) {
    SCOPED_TRACE(c.amount);
    ShipState s = new_ship();
    s.shield = c.shield;
    const DamageResult hit = Rules::damage_ship(s, c.amount);
    EXPECT_EQ(hit.shield, c.absorbed);
    EXPECT_EQ(hit.hull, c.hull);
    EXPECT_EQ(hit.old_shield, c.shield);
    EXPECT_EQ(hit.new_shield, c.shield_left);
    EXPECT_EQ(hit.broke, c.broke);
    EXPECT_EQ(hit.sank, s.hull_hp == 0.0);
    EXPECT_EQ(s.shield, c.shield_left);
    EXPECT_EQ(s.hull_hp, 300.0 - c.hull);
    EXPECT_EQ(s.combat_timer, 0.0);
  }
}

TEST(RulesDamage, ALostShipTakesNoMore) {
  ShipState s = new_ship();
  s.hull_hp = 0.0;
  // The sinking is told just once, by the hit that causes it. A ship already lost reports nothing
  // more and its combat timer is left alone.
  EXPECT_FALSE(Rules::damage_ship(s, 10.0).sank);
  EXPECT_FALSE(Rules::collision_hit(s, 10.0, true));
  EXPECT_EQ(s.combat_timer, 999.0);
}

TEST(RulesDamage, CollisionsWeighTheShipsAndPassTheShield) {
  ShipState small = new_ship(), large = ship_of_level(3), plated = new_ship();
  plated.plating = 3;
  EXPECT_EQ(Rules::ship_collision_damage(4.0, small, small), 0.0);
  // The first ship is the one damaged, weighed against the second: 24 between equals, doubled to
  // 48 against the large ship, halved to 12 for the large ship itself. A bump at speed 4 costs
  // nothing.
  EXPECT_EQ(Rules::ship_collision_damage(10.0, small, small), 24.0);
  EXPECT_EQ(Rules::ship_collision_damage(10.0, small, large), 48.0);
  EXPECT_EQ(Rules::ship_collision_damage(10.0, large, small), 12.0);
  EXPECT_EQ(Rules::island_collision_damage(10.0, &small), 36.0);
  // Plating also helps against rocks: level 3 takes a quarter off, 36 to 27.
  EXPECT_EQ(Rules::island_collision_damage(10.0, &plated), 27.0);
  small.shield = 50.0;
  // 400 sinks the hull of 300 while the shield stays at 50, since a collision goes past it.
  EXPECT_TRUE(Rules::collision_hit(small, 400.0));
  EXPECT_EQ(small.shield, 50.0);
  EXPECT_EQ(small.combat_timer, 999.0);
}

TEST(RulesDamage, NothingReloadsWhileTheCrewCuts) {
  ShipState s = new_ship();
  s.harpoons = slots({1, 1});
  Rules::start_cannon_reload(s, Side::PORT, 0);
  Rules::start_harpoon_shot(s, 0);
  Rules::start_harpoon_reload(s, 0);
  // The last argument says that the crew is cutting lines. Cannons and launchers stop reloading,
  // but the timer between harpoon shots and the combat timer run on.
  Rules::tick_timers(s, 3.0, true);
  EXPECT_EQ(Rules::cannon_ready_frac(s, Side::PORT, 0), 0.0);
  EXPECT_EQ(s.harpoons[0].reload, 6.0);
  EXPECT_EQ(s.harpoon_shot_timer, 3.0);
  EXPECT_EQ(s.combat_timer, 3.0);
  Rules::tick_timers(s, 2.0);
  // Half of the 4 s reload; the 3 s spent cutting did not count.
  EXPECT_EQ(Rules::cannon_ready_frac(s, Side::PORT, 0), 0.5);
  Rules::tick_timers(s, 2.0);
  EXPECT_EQ(Rules::loaded_cannons(s, Side::PORT), 1);
}

TEST(RulesDamage, TheNextHarpoonWaitsForTheShipThenSkipsBusyLaunchers) {
  ShipState s = new_ship();
  EXPECT_EQ(Rules::next_harpoon(s), -1);
  s.harpoons = slots({1, 1, 1});
  Rules::start_harpoon_shot(s, 0);
  // The mask has one bit for each launcher that is busy. The pause after a shot holds back the
  // whole ship, so launchers 1 and 2 are refused here although they are free.
  EXPECT_EQ(Rules::next_harpoon(s, 0b001), -1);
  s.harpoon_shot_timer = 0.0;
  Rules::start_harpoon_reload(s, 1);
  // Launcher 0 is masked and launcher 1 reloads, which leaves 2. Masking that as well gives -1.
  EXPECT_EQ(Rules::next_harpoon(s, 0b001), 2);
  EXPECT_EQ(Rules::next_harpoon(s, 0b101), -1);
}

TEST(RulesDamage, LinesReelTogetherTheFastestWhole) {
  EXPECT_EQ(Rules::reel_speed({}, false), 0.0);
  EXPECT_NEAR(Rules::reel_speed(std::array{1, 3}, false), 1.675, NEAR);
  // The order of the lines does not matter, and the flag halves the speed: 1.675 becomes 0.8375.
  EXPECT_NEAR(Rules::reel_speed(std::array{3, 1}, true), 0.8375, NEAR);
}

TEST(RulesDamage, AVictimFleesStraightAwayUnderSail) {
  for (const double bearing : {0.0, 1.0, 2.5, -0.7}) {
    const auto flees = [&](double off_deg, int throttle) {
      // The second vector points to the victim, 17 away, and the first is its own heading. Up to
      // 30 degrees off the straight line counts as fleeing, and it takes throttle 2 or more.
      return Rules::is_fleeing(engine::exact::heading(bearing + engine::radians(off_deg)),
                               17.0f * engine::exact::heading(bearing), throttle);
    };
    SCOPED_TRACE(bearing);
    EXPECT_TRUE(flees(30.0, 3));
    EXPECT_TRUE(flees(-30.0, 2));
    EXPECT_FALSE(flees(31.0, 3));
    EXPECT_FALSE(flees(0.0, 1));
  }
  // Without a direction there is no flight, whatever the throttle.
  EXPECT_FALSE(Rules::is_fleeing({0.0f, 0.0f}, {0.0f, 1.0f}, 3));
}

TEST(RulesDamage, TheLivingCutTheWeakestLineFirst) {
  ShipState s = new_ship();
  add_crew(s, {Weapon::REVOLVER, Weapon::REVOLVER, Weapon::SWORD});
  s.crew.back().hp = 0.0;
  EXPECT_NEAR(Rules::cut_rate(s), 23.34, NEAR);

  double strong = 50.0, weak = 5.0, cut = 0.0;
  // 40 a second for 0.5 s is 20 of cutting. The weakest line uses up 5 and the other 15 pass on to
  // the strong one, 50 to 35. The line already at 0 takes no share.
  Rules::apply_cut(std::array{&strong, &cut, &weak}, 40.0, 0.5);
  EXPECT_EQ(weak, 0.0);
  EXPECT_EQ(strong, 35.0);
  // Cutting beyond what is left stops at 0.
  Rules::apply_cut(std::array{&strong, &cut, &weak}, 1000.0, 1.0);
  EXPECT_EQ(strong, 0.0);
}

TEST(RulesDamage, ShipsSailByTheirLevel) {
  // Rows are ship levels and columns throttles from -1 to 3. A level adds 5 % to the two highest
  // throttles alone: 13 becomes 13 * 1.15 = 14.95 at level 4.
  const double expected[4][5] = {{-2.0, 0.0, 5.0, 9.0, 13.0},
                                 {-2.0, 0.0, 5.0, 9.45, 13.65},
                                 {-2.0, 0.0, 5.0, 9.9, 14.3},
                                 {-2.0, 0.0, 5.0, 10.35, 14.95}};
  for (int level = 1; level <= 4; ++level) {
    for (int throttle = -1; throttle <= 3; ++throttle) {
      EXPECT_NEAR(Rules::stage_speed(level, throttle), expected[level - 1][throttle + 1], NEAR) << level << throttle;
    }
  }
  EXPECT_EQ(Rules::turn_rate(1, 5.0), 30.0);
  EXPECT_EQ(Rules::turn_rate(1, -2.0), 30.0);
  // Above speed 5 each unit of speed costs one unit of turning: 30 - (9 - 5) = 26.
  EXPECT_EQ(Rules::turn_rate(1, 9.0), 26.0);
  EXPECT_EQ(Rules::turn_rate(1, 13.0), 22.0);
}

}  // namespace
}  // namespace kav
