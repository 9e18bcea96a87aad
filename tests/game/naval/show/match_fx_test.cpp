#include "game/naval/show/match_fx.h"

#include <gtest/gtest.h>

#include "tests/game/naval/show/shown_sea.h"

namespace kav {
namespace {

using engine::Vec3;

TEST(MatchFx, ShowsEachThingThatHappensNearEnoughToBeSeen) {
  ShownSea sea(2);
  Ship &ship = *sea.sim.player(), &enemy = sea.sim.ships()[1];
  const Vec3 pos = ship.position();
  const Projectile ball{.pos = pos, .vel = {60, 0, 0}};
  const HarpoonLine line;
  const LootEntity crate{.kind = LootKind::CRATE, .pos = pos};
  const std::array<std::function<void()>, 10> happenings{
      [&] {
        sea.events.projectile_spawned.emit({ship, {}, ball});
      },
      [&] {
        sea.events.splashed.emit({ball, pos});
      },
      [&] { sea.events.ship_hit.emit({.target = enemy, .attacker = &ship, .pos = pos, .hull = 1.0}); },
      [&] { sea.events.harpooned.emit({.victim = enemy, .attacker = ship, .line = line, .pos = pos, .normal = {}}); },
      [&] { sea.events.lobby_hit.emit({.target = enemy, .attacker = &ship, .pos = pos}); },
      [&] { sea.events.harpoon_glanced.emit({.target = enemy, .attacker = &ship, .pos = pos}); },
      [&] { sea.events.collided.emit({.ship = ship, .other = nullptr, .speed = 5.0, .pos = pos}); },
      [&] { sea.match_fx.level_up(ship); },
      [&] { sea.events.entity_looted.emit(crate, &ship); },
      [&] { sea.match_fx.upgrade_burst(pos, 2, sea.view(ship).pose(), 1.0); },
  };
  for (std::size_t i = 0; i < happenings.size(); ++i) {
    for (const bool near : {true, false}) {
      sea.frame(10.0);
      sea.frame(0.0);
      ASSERT_EQ(sea.fx.particles().count(), 0u);
      sea.scene.camera.pos = pos + Vec3(0, 0, near ? 50 : 1500);
      sea.frame(0.0);
      happenings[i]();
      sea.frame(0.05);
      EXPECT_EQ(sea.fx.particles().count() > 0, near) << i;
    }
  }
}

TEST(MatchFx, WhatIsThrownFliesAwayFromWhereItWasStruck) {
  ShownSea sea(2);
  Ship &ship = *sea.sim.player(), &enemy = sea.sim.ships()[1];
  sea.place(ship, {0.0f, 0.0f});
  sea.place(enemy, {40.0f, 0.0f});
  sea.scene.camera.pos = {20.0f, 10.0f, 90.0f};
  // From `pos` to the middle of all that is there a moment later.
  const auto drift = [&](const char* layer, const Vec3& pos, const std::function<void()>& happening) {
    sea.frame(20.0);
    sea.frame(0.0);
    happening();
    sea.frame(0.1);
    const auto& things = sea.instances(layer);
    EXPECT_FALSE(things.empty()) << layer;
    Vec3 sum(0.0f);
    for (const auto& thing : things) sum += Vec3(thing.transform[3]) - pos;
    return sum / static_cast<float>(things.size());
  };
  for (const float side : {1.0f, -1.0f}) {
    const Projectile ball{.pos = Vec3(3.0f * side, 3.0f, 0.0f), .vel = {60.0f * side, 0, 0}};
    const Vec3 smoke = drift("FxSprites", ball.pos, [&] { sea.events.projectile_spawned.emit({ship, {}, ball}); });
    EXPECT_GT(side * smoke.x, 0.5f) << "out of the barrel";
    const Hit hit{.target = enemy, .pos = {40.0f + 3.0f * side, 2, 0}, .normal = {side, 0, 0}, .hull = 9.0};
    EXPECT_GT(side * drift("FxChips", hit.pos, [&] { sea.events.ship_hit.emit(hit); }).x, 0.3f) << "off the hull";
  }
  const Projectile ball;
  const Vec3 water = drift("FxSprites", {10, 0, 20}, [&] { sea.events.splashed.emit({ball, {10, 0, 20}}); });
  EXPECT_GT(water.y, 0.3f);
  EXPECT_LT(glm::length(engine::flat(water)), 1.0f);
}

TEST(MatchFx, ARamIsShownOnceAndABlowOnceForWhatItStrikes) {
  ShownSea sea(2);
  Ship &first = sea.sim.ships()[0], &second = sea.sim.ships()[1];
  sea.scene.camera.pos = first.position() + Vec3(0, 0, 50);
  sea.frame(0.0);
  sea.events.collided.emit({.ship = second, .other = &first, .speed = 5.0, .pos = first.position()});
  const auto started = [&] { return sea.fx.governor().given(FxGovernor::Answer::YES); };
  EXPECT_EQ(started(), 0);
  sea.events.collided.emit({.ship = first, .other = &second, .speed = 5.0, .pos = first.position()});
  EXPECT_EQ(started(), 1) << "too slow for a splash";
  sea.events.ship_hit.emit({.target = first, .pos = first.position(), .shield = 20.0});
  EXPECT_EQ(started(), 2) << "the hull is whole";
  sea.events.ship_hit.emit({.target = first, .pos = first.position(), .shield = 5.0, .hull = 15.0});
  EXPECT_EQ(started(), 4);
}

TEST(MatchFx, OnlyTheHighestLevelComesWithBlackSmoke) {
  const auto particles = [](int level, const std::function<void(ShownSea&, int)>& show) {
    ShownSea sea(1);
    sea.scene.camera.pos = sea.sim.player()->position() + Vec3(0, 0, 80);
    sea.frame(0.0);
    show(sea, level);
    sea.frame(0.05);
    return sea.fx.particles().count();
  };
  const auto grow = [](ShownSea& sea, int level) {
    sea.sim.player()->state.level = level;
    sea.sim.player()->refresh();
    sea.match_fx.level_up(*sea.sim.player());
  };
  EXPECT_EQ(particles(4, grow), particles(3, grow) + 22);
  const auto improve = [](ShownSea& sea, int level) {
    sea.match_fx.upgrade_burst(Vec3(0, 3, 0), level, sea.view(*sea.sim.player()).pose(), 1.0);
  };
  EXPECT_EQ(particles(4, improve), particles(3, improve) + 14 + 16);
}

}  // namespace
}  // namespace kav
