#include "game/naval/projectiles.h"

#include <gtest/gtest.h>

#include "tests/game/naval/sea.h"

namespace kav {
namespace {

using engine::Vec3;

// Shots past ships that lie where the sim put them. Harpoons fly straight, which keeps the sums simple.
class Flights : public testing::Test {
 protected:
  // Flies from one point to another in a single step. Returns the ship that it strikes.
  Ship* shoot(const Vec3& from, const Vec3& to, Ship* owner = nullptr) {
    Projectiles shots;
    shots.launch({.pos = from, .vel = to - from, .kind = ProjectileKind::HARPOON, .owner = owner});
    const auto landed = shots.fly(1.0, &sea.sim);
    if (landed.empty() || !landed[0].ship) return nullptr;
    impact = landed[0].projectile.pos;
    return landed[0].ship;
  }

  Sea sea{Mode::PRACTICE, 3};
  Ship &near = sea.sim.ships()[0], &far = sea.sim.ships()[1];
  Vec3 impact{0.0f};
};

TEST_F(Flights, PassOverLowShips) {
  for (const auto& [level, height, strikes] :
       {std::tuple{1, 4.9f, true}, {1, 5.1f, false}, {2, 5.1f, true}, {4, 7.3f, true}, {4, 7.5f, false}}) {
    near.state.level = level;
    near.refresh();
    const Vec3 over = near.position() + Vec3{0.0f, height, 0.0f};
    EXPECT_EQ(shoot(over - Vec3{30.0f, 0.0f, 0.0f}, over + Vec3{30.0f, 0.0f, 0.0f}) != nullptr, strikes)
        << level << " " << height;
  }
}

TEST_F(Flights, EndAtTheFirstShipInTheirWay) {
  const Vec3 height{0.0f, 2.0f, 0.0f};
  const Vec3 way = glm::normalize(far.position() - near.position());
  const Vec3 before = near.position() + height - way * 30.0f, behind = far.position() + height + way * 30.0f;
  EXPECT_EQ(shoot(before, behind), &near);
  EXPECT_LT(glm::distance(impact, before), 30.0f);
  EXPECT_EQ(shoot(behind, before), &far);
  EXPECT_EQ(shoot(before, behind, &near), &far);
  EXPECT_EQ(shoot(near.position() + height, behind), &near);  // from inside its hull
  EXPECT_EQ(impact, near.position() + height);
}

TEST_F(Flights, OfABallThatNeverComesDownEndUnseen) {
  Projectiles shots;
  shots.launch({.pos = Vec3{0.0f, 50.0f, 0.0f}, .vel = Vec3{0.0f, 85.0f, 0.0f}});
  for (int i = 0; i < 9 * 30; ++i) EXPECT_TRUE(shots.fly(STEP, &sea.sim).empty());
  shots.fly(STEP, &sea.sim);
  EXPECT_TRUE(shots.flying().empty());
}

TEST(Projectiles, AreNumberedInSixteenBits) {
  Projectiles shots;
  for (int id = 0; id < 65536; ++id) shots.launch({});
  EXPECT_EQ(shots.flying().back().id, 65535);
  EXPECT_EQ(shots.launch({}).id, 0);
}

}  // namespace
}  // namespace kav
