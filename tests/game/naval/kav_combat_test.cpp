#include "game/naval/kav_combat.h"

#include <gtest/gtest.h>

#include "engine/exact.h"
#include "tests/game/naval/sea.h"

namespace kav {
namespace {

using engine::Vec2;
using engine::Vec3;

// Four ships that nobody sails, in open water. `ship` heads along +z, so that its port side looks along +x.
class Fight : public testing::Test {
 protected:
  explicit Fight(Mode mode = Mode::PRACTICE) : sea(mode, 4) {}

  void SetUp() override {
    while (sea.world.island_at(origin, 150.0) >= 0 && origin.x < 800.0f) origin.x += 10.0f;
    for (Ship* s : {&ship, &enemy, &third, &player}) {
      s->state.cannons_port = s->state.cannons_starboard = {{}, {}, {}};
      s->state.harpoons = {{}, {}};
      s->state.shield = 0.0;
    }
    place(ship, {0.0f, 0.0f});
    place(enemy, {60.0f, 0.0f});
    place(third, {0.0f, -90.0f});
    place(player, {-90.0f, 0.0f});
  }

  void place(Ship& s, const Vec2& pos, double yaw = 0.0) { s.teleport(origin + pos, yaw); }
  Vec2 off_beam(double degrees, float distance = 100.0f) {
    return origin + engine::exact::heading(engine::radians(90.0 - degrees)) * distance;
  }
  Vec3 abeam(float distance) { return engine::on_sea(off_beam(0.0, distance)); }
  void run(double seconds) { sea.run(seconds); }
  void tick(double dt) {  // nothing but combat
    sim.pass_time(dt);
    combat.tick(dt);
  }

  Sea sea;
  Sim& sim = sea.sim;
  Combat& combat = sea.combat;
  Ship &player = sim.ships()[0], &ship = sim.ships()[1], &enemy = sim.ships()[2], &third = sim.ships()[3];
  Vec2 origin{0.0f};
};

TEST_F(Fight, CannonsBearOnFortyFiveDegreesAboutTheBeam) {
  for (const double off : {-44.0, 0.0, 44.0}) {
    EXPECT_TRUE(combat.can_fire(ship, Side::PORT, off_beam(off))) << off;
    EXPECT_TRUE(combat.can_fire(ship, Side::STARBOARD, off_beam(180.0 + off))) << off;
  }
  for (const double off : {-90.0, -46.0, 46.0, 90.0, 180.0}) {
    EXPECT_FALSE(combat.can_fire(ship, Side::PORT, off_beam(off))) << off;
  }
  EXPECT_FALSE(combat.can_fire(ship, Side::PORT, off_beam(0.0, 0.9f)));
  EXPECT_FALSE(combat.can_fire(ship, Side::PORT, {std::nanf(""), 0.0f}));
}

TEST_F(Fight, ARefusedBroadsideChangesNothing) {
  const ShipState before = ship.state;
  EXPECT_EQ(combat.fire_broadside(ship, Side::PORT, engine::on_sea(off_beam(90.0))), 0);
  EXPECT_EQ(combat.fire_broadside(ship, Side::PORT, abeam(100.0f) + Vec3{0.0f, std::nanf(""), 0.0f}), 0);
  EXPECT_EQ(combat.fire_broadside(ship, Side::PORT, abeam(100.0f), &third), 0);  // the target counts, not the aim
  EXPECT_EQ(ship.state.cannons_port, before.cannons_port);
  EXPECT_EQ(ship.state.combat_timer, before.combat_timer);
}

TEST_F(Fight, ABroadsideLeavesGunByGun) {
  std::vector<double> left;
  int announced = 0;
  sea.events.fired.connect([&](const Broadside& news) { announced = news.shots; });
  sea.events.projectile_spawned.connect([&](const Shot& shot) {
    EXPECT_EQ(announced, 3);
    EXPECT_EQ(shot.slot, (SlotKey{SlotKind::PORT, static_cast<std::uint8_t>(left.size())}));
    left.push_back(sim.match_time());
  });
  EXPECT_EQ(combat.fire_broadside(ship, Side::PORT, abeam(100.0f)), 3);
  EXPECT_EQ(Rules::loaded_cannons(ship.state, Side::PORT), 0);
  for (int i = 0; i <= 20; ++i) tick(i == 0 ? 0.0 : 0.01);
  ASSERT_EQ(left.size(), 3u);
  for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(left[i], 0.08 * static_cast<double>(i), 1e-9);
}

TEST_F(Fight, ShotsThatWaitAreLostInADeckBattle) {
  combat.fire_broadside(ship, Side::PORT, abeam(100.0f));
  tick(STEP);
  ship.locked = true;
  tick(0.2);
  EXPECT_EQ(combat.projectiles().size(), 1u);
  EXPECT_EQ(Rules::loaded_cannons(ship.state, Side::PORT), 0);
}

TEST_F(Fight, CannonsReachTwoHundredAndSixtyMetres) {
  Vec3 muzzle{0.0f};
  double reach = 0.0;
  sea.events.projectile_spawned.connect([&](const Shot& shot) { muzzle = shot.projectile.pos; });
  for (int shot = 0; shot < 10; ++shot) {  // some scatter upward and are held at the highest elevation
    ship.state.cannons_port = {{}};
    combat.fire_broadside(ship, Side::PORT, abeam(600.0f));
    do {
      combat.tick(0.001);
    } while (combat.projectiles().back().pos.y > muzzle.y);
    reach = std::max(reach, engine::distance(engine::flat(muzzle), engine::flat(combat.projectiles().back().pos)));
  }
  EXPECT_NEAR(reach, 259.4, 0.5);
}

TEST_F(Fight, CannonsLeadAMovingTarget) {
  int hits = 0;
  sea.events.ship_hit.connect([&](const Hit& hit) { hits += &hit.target == &enemy; });
  for (int salvo = 0; salvo < 5; ++salvo) {
    place(enemy, {120.0f, -30.0f});
    enemy.throttle = 3;
    enemy.speed = 13.0;
    run(1.0);
    ship.state.cannons_port = {{}, {}, {}};
    combat.fire_broadside(ship, Side::PORT, abeam(100.0f), &enemy);
    run(2.5);
  }
  EXPECT_GE(hits, 12);  // of 15; the ship is 20 m further when they arrive
}

TEST_F(Fight, ATargetThatLeftTheArcIsFiredAtAlongItsEdge) {
  combat.fire_broadside(ship, Side::PORT, abeam(60.0f), &enemy);
  place(enemy, {5.0f, 150.0f});
  tick(STEP);
  const Vec3 way = combat.projectiles().back().vel;
  EXPECT_NEAR(engine::degrees(engine::exact::atan2(way.z, way.x)), 45.0, CANNON.spread_deg + 1e-3);
}

TEST_F(Fight, ABotsAimErrorDoesNotOutliveTheBot) {
  ship.aim_error_deg = 40.0;
  for (const bool bot : {true, false}) {
    ship.state.controller = bot ? Controller::BOT : Controller::PLAYER;
    ship.state.cannons_port = {{}, {}, {}, {}};
    combat.fire_broadside(ship, Side::PORT, abeam(200.0f));
    double widest = 0.0;
    engine::Connection spawned = sea.events.projectile_spawned.connect([&](const Shot& shot) {
      const Vec3& way = shot.projectile.vel;
      widest = std::max<double>(widest, std::abs(way.z / way.x));
    });
    combat.tick(0.5);
    EXPECT_EQ(widest > 0.1, bot);
    spawned.disconnect();
  }
}

TEST_F(Fight, AHitGoesThroughTheShieldAndCanSink) {
  enemy.state.shield = 5.0;
  enemy.state.hull_hp = 10.0;
  ship.state.cannons_port = {{}};
  std::vector<Hit> hits;
  sea.events.ship_hit.connect([&](const Hit& hit) { hits.push_back(hit); });
  combat.fire_broadside(ship, Side::PORT, abeam(60.0f), &enemy);
  run(1.5);
  ASSERT_EQ(hits.size(), 1u);
  EXPECT_EQ(hits[0].attacker, &ship);
  EXPECT_EQ(hits[0].damage, 20.0);
  EXPECT_EQ(hits[0].shield, 5.0);
  EXPECT_EQ(hits[0].hull, 10.0);
  EXPECT_FALSE(enemy.afloat());
  EXPECT_EQ(ship.state.eliminations, 1);
}

TEST_F(Fight, BallsOutliveTheirShip) {
  const Ship* attacker = &ship;
  sea.events.ship_hit.connect([&](const Hit& hit) { attacker = hit.attacker; });
  combat.fire_broadside(ship, Side::PORT, abeam(60.0f), &enemy);
  tick(STEP);
  sim.referee.eliminate(ship, nullptr, Cause::SUNK);
  sim.referee.end_step();
  EXPECT_EQ(combat.projectiles().size(), 1u);
  run(1.5);
  EXPECT_EQ(attacker, nullptr);
}

TEST_F(Fight, AHarmlessShipIsStruckWithoutDamage) {
  enemy.guard.no_harm = true;
  int harmless = 0;
  sea.events.lobby_hit.connect([&](const Hit&) { ++harmless; });
  sea.events.ship_hit.connect([&](const Hit&) { FAIL(); });
  combat.fire_broadside(ship, Side::PORT, abeam(60.0f), &enemy);
  run(1.5);
  EXPECT_GT(harmless, 0);
  EXPECT_EQ(enemy.state.hull_hp, enemy.state.hull_max);
}

TEST_F(Fight, HarpoonsReachSixtyMetresAheadOfTheBeam) {
  const auto enemy_at = [&](double off_bow, float distance) {
    place(enemy, engine::exact::heading(engine::radians(off_bow)) * distance);
  };
  for (const auto& [off_bow, reached, reached_with_tolerance] :
       {std::tuple{0.0, true, true}, {-74.0, true, true}, {76.0, false, true}, {81.0, false, false}}) {
    enemy_at(off_bow, 30.0f);
    EXPECT_EQ(combat.can_harpoon(ship, enemy), reached) << off_bow;
    EXPECT_EQ(combat.can_harpoon(ship, enemy, {.degrees = 5.0}), reached_with_tolerance) << off_bow;
  }
  // From the launcher's mount to the hull, which begins a few metres before the ship's centre.
  enemy_at(0.0, 60.0f);
  const Vec3 mount = ship.to_world(ship.mount_local({SlotKind::HARPOON, 0}).position);
  const float hull = enemy.keel_circles()[2].y - static_cast<float>(enemy.radius()) - mount.z;
  for (const auto& [distance, reached, reached_with_tolerance] :
       {std::tuple{59.0f, true, true}, {61.0f, false, true}, {63.0f, false, true}, {65.0f, false, false}}) {
    enemy_at(0.0, 60.0f + distance - hull);
    EXPECT_EQ(combat.can_harpoon(ship, enemy), reached) << distance;
    EXPECT_EQ(combat.can_harpoon(ship, enemy, {.metres = 4.0}), reached_with_tolerance) << distance;
  }
}

TEST_F(Fight, SomeShipsCannotBeHooked) {
  place(enemy, {0.0f, 40.0f});
  ASSERT_TRUE(combat.can_harpoon(ship, enemy));
  EXPECT_FALSE(combat.can_harpoon(ship, ship));
  enemy.guard.no_hook = true;
  EXPECT_FALSE(combat.can_harpoon(ship, enemy));
  enemy.guard.no_hook = false;
  for (Ship* locked : {&ship, &enemy}) {
    locked->locked = true;
    EXPECT_FALSE(combat.can_harpoon(ship, enemy));
    locked->locked = false;
  }
}

TEST_F(Fight, AHarpoonHooksWhateverItMeetsAndHoldsItsLauncher) {
  place(enemy, {0.0f, 55.0f});
  place(third, {0.0f, 30.0f});
  ASSERT_TRUE(combat.fire_harpoon(ship, enemy));
  EXPECT_FALSE(combat.harpoon_ready(ship));
  run(1.0);
  ASSERT_EQ(combat.lines().size(), 1u);
  EXPECT_EQ(combat.lines()[0].victim, &third);
  run(HARPOON.shot_interval);
  ASSERT_TRUE(combat.fire_harpoon(ship, third));
  EXPECT_EQ(combat.projectiles()[0].launcher, 1);

  sim.referee.eliminate(third, nullptr, Cause::SUNK);
  sim.referee.end_step();
  EXPECT_TRUE(combat.lines().empty()) << "a lost ship takes its lines along";
}

TEST_F(Fight, AMissedHarpoonHasToBeReloaded) {
  int missed = 0;
  sea.events.harpoon_missed.connect([&](Ship&) { ++missed; });
  place(enemy, {0.0f, 55.0f});
  ASSERT_TRUE(combat.fire_harpoon(ship, enemy));
  place(enemy, {300.0f, 0.0f});
  run(2.0);
  EXPECT_EQ(missed, 1);
  EXPECT_GT(ship.state.harpoons[0].reload, 4.0);
  EXPECT_TRUE(combat.projectiles().empty());
}

TEST_F(Fight, OnlyAHeldShipCutsAndACutLineHasToBeReloaded) {
  combat.set_cutting(enemy, true);
  EXPECT_FALSE(enemy.cutting);
  place(enemy, {0.0f, 45.0f});
  combat.fire_harpoon(ship, enemy);
  run(1.0);
  ASSERT_TRUE(combat.held(enemy));
  int cut = 0;
  sea.events.line_cut.connect([&](const LineCut& news) { cut += &news.victim == &enemy && &news.attacker == &ship; });
  combat.set_cutting(enemy, true);
  tick(100.0);
  EXPECT_EQ(cut, 1);
  EXPECT_GT(ship.state.harpoons[0].reload, 0.0);
  EXPECT_FALSE(enemy.cutting);
}

TEST_F(Fight, OfTwoShipsThatReelInOneTheFirstBoardsIt) {
  int boardings = 0;
  sea.events.boarding_started.connect([&](Ship&, Ship&) { ++boardings; });
  sea.events.line_cut.connect([&](const LineCut&) { FAIL(); });
  place(enemy, {0.0f, 21.0f});  // so close that only the age of the lines delays the battle
  place(third, {0.0f, 42.0f}, engine::PI);
  place(player, {0.0f, 80.0f}, engine::PI);
  ASSERT_TRUE(combat.fire_harpoon(ship, enemy));
  ASSERT_TRUE(combat.fire_harpoon(third, enemy));
  ASSERT_TRUE(combat.fire_harpoon(player, third));
  run(4.9);
  EXPECT_EQ(combat.pairs().size(), 3u);
  run(1.0);
  EXPECT_EQ(boardings, 1);
  EXPECT_TRUE(ship.locked && enemy.locked && !third.locked);
  EXPECT_TRUE(combat.linked(player, third));  // the ship that came too late keeps its other line
}

struct HarborFight : Fight {
  HarborFight() : Fight(Mode::HARBOR) {}
};

TEST_F(HarborFight, CannonsDoNoDamageAndHarpoonsStayAboard) {
  int harmless = 0;
  sea.events.lobby_hit.connect([&](const Hit&) { ++harmless; });
  combat.fire_broadside(ship, Side::PORT, abeam(60.0f), &enemy);
  run(1.5);
  EXPECT_GT(harmless, 0);
  EXPECT_EQ(enemy.state.hull_hp, enemy.state.hull_max);
  place(enemy, {0.0f, 40.0f});
  EXPECT_FALSE(combat.can_harpoon(ship, enemy));
}

TEST(SlotCode, TellsTheSidesApart) {
  EXPECT_EQ(slot_code({SlotKind::PORT, 2}), 2);
  EXPECT_EQ(slot_code({SlotKind::STARBOARD, 3}), 19);
}

}  // namespace
}  // namespace kav
