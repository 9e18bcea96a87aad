#include "game/naval/show/combat_show.h"

#include <gtest/gtest.h>

#include "tests/game/naval/show/shown_sea.h"
#include "tests/game/rules/ships.h"

namespace kav {
namespace {

using engine::InstancesNode;
using engine::Vec2;
using engine::Vec3;

const InstancesNode& node(const ShownSea& sea, std::string_view name) {
  for (const auto& child : sea.scene.root.children()) {
    if (child->name == name) return static_cast<const InstancesNode&>(*child);
  }
  throw std::out_of_range(std::string(name));
}

TEST(CombatShow, BallsFlyOnBetweenSteps) {
  ShownSea sea(1);
  Ship& ship = *sea.sim.player();
  ASSERT_EQ(sea.combat.fire_broadside(ship, Side::PORT, ship.position() + Vec3(100, 0, 0)), 1);
  sea.combat.tick(STEP);
  const Projectile& ball = sea.combat.projectiles().front();
  sea.frame(0.02, 1, 0.02);
  const InstancesNode& balls = node(sea, "Cannonballs");
  ASSERT_EQ(balls.instances.size(), 1u);
  const Vec3 expected = ball.pos + ball.vel * 0.02f - Vec3(0.0f, 0.5 * CANNON.gravity * 0.02 * 0.02, 0.0f);
  EXPECT_LT(glm::distance(Vec3(balls.instances[0].transform[3]), expected), 1e-4f);
  const engine::Mat4& trail = node(sea, "BallTrails").instances.at(0).transform;
  EXPECT_LT(glm::distance(Vec3(trail[3] + trail[2]), expected), 1e-4f) << "behind it";
  EXPECT_GT(glm::dot(Vec3(trail[2]), ball.vel), 0.0f);

  sea.scene.camera.pos = ship.position() + Vec3(0, 0, 1500);
  sea.frame(0.01);
  EXPECT_TRUE(balls.instances.empty()) << "nobody sees it from there";
}

TEST(CombatShow, RopesHoldShipsTogetherAndDangleWhenTheyAreCut) {
  ShownSea sea(2);
  Ship &attacker = *sea.sim.player(), &victim = *sea.sim.ship_by_id(1);
  Vec2 open_water(0.0f);
  while (sea.world.island_at(open_water, 150.0) >= 0) open_water.x += 10.0f;
  sea.place(attacker, open_water);
  sea.place(victim, open_water + Vec2(0.0f, 45.0f));
  attacker.state.harpoons = slots({1});
  ASSERT_TRUE(sea.combat.fire_harpoon(attacker, victim));
  const InstancesNode& ropes = node(sea, "Ropes");
  sea.frame(0.0);
  EXPECT_EQ(ropes.instances.size(), 1u) << "the harpoon trails its rope";

  const auto hold = [&] {
    while (sea.combat.lines().empty() && sea.sim.match_time() < 60.0) {
      sea.combat.fire_harpoon(attacker, victim);
      sea.step();
    }
    ASSERT_EQ(sea.combat.lines().size(), 1u);
  };
  hold();
  sea.frame(0.0, 1);
  ASSERT_EQ(ropes.instances.size(), 1u);
  const engine::Mat4& rope = ropes.instances[0].transform;
  const Vec3 far_end(rope[2] + rope[3]);
  EXPECT_LT(glm::distance(far_end, sea.view(victim).at(sea.combat.lines()[0].hit_local)), 1e-3f);

  sea.combat.set_cutting(victim, true);
  while (!sea.combat.lines().empty()) sea.step();
  sea.frame(0.1);
  EXPECT_EQ(ropes.instances.size(), 2u) << "a loose end on each ship";
  sea.frame(1.6);
  sea.frame(0.1);
  EXPECT_TRUE(ropes.instances.empty());

  hold();
  sea.frame(0.0);
  EXPECT_EQ(ropes.instances.size(), 1u);
  victim.locked = true;  // a boarding begins
  sea.combat.tick(0.0);
  sea.frame(0.1);
  EXPECT_TRUE(ropes.instances.empty());
}

}  // namespace
}  // namespace kav
