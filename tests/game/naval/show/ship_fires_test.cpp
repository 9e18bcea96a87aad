#include "game/naval/show/ship_fires.h"

#include <gtest/gtest.h>

#include "tests/game/naval/show/shown_sea.h"
#include "tests/game/rules/ships.h"

namespace kav {
namespace {

using engine::Vec2;
using engine::Vec3;

struct BurningSea : ShownSea {
  explicit BurningSea(int ships) : ShownSea(ships) {
    for (Ship& ship : sim.ships()) place(ship, {0.0f, 100.0f * static_cast<float>(ship.id())});
  }
  void burn(int ship, double hull) {
    ShipState& state = sim.ships()[static_cast<std::size_t>(ship)].state;
    state.hull_hp = hull * state.hull_max;
  }
  int burning_after(double seconds) {
    for (; seconds > 0.0; seconds -= 0.25) fires.frame(0.25);
    return fires.burning();
  }

  ShipFires fires{fx, scene, sim, fleet, no_models()};
};

TEST(ShipFires, IntensityGrowsWithTheDamageBelowHalfTheHull) {
  ShipState state = ship_of_level(1);
  for (const auto& [left, fire] : {std::pair{1.0, 0.0}, {0.5, 0.0}, {0.4999, 0.3}, {0.4, 0.44}, {0.0, 1.0}}) {
    state.hull_hp = left * state.hull_max;
    EXPECT_NEAR(fire_intensity(state), fire, 1e-3) << left;
  }
}

TEST(ShipFires, TwoAreLitAtATimeAndTheNearestAndTheDyingFirst) {
  BurningSea sea(8);
  sea.fx.apply_quality({.particles = 0.35});  // four fires
  for (int ship = 1; ship < 8; ++ship) sea.burn(ship, ship == 6 ? 0.2 : 0.4);
  EXPECT_EQ(sea.burning_after(0.25), 2);
  EXPECT_EQ(sea.burning_after(0.25), 4);
  EXPECT_EQ(sea.burning_after(1.0), 4);
  EXPECT_TRUE(sea.fires.burns(sea.sim.ships()[6])) << "600 m away, but it can't last";
  EXPECT_FALSE(sea.fires.burns(sea.sim.ships()[4]));

  sea.burn(6, 0.9);
  sea.burning_after(0.25);
  EXPECT_FALSE(sea.fires.burns(sea.sim.ships()[6]));
  EXPECT_TRUE(sea.fires.burns(sea.sim.ships()[4]));
}

TEST(ShipFires, AreNotSeenFromTooFarAway) {
  BurningSea sea(2);
  sea.burn(1, 0.1);
  EXPECT_EQ(sea.burning_after(0.25), 1);
  sea.place(sea.sim.ships()[1], {0.0f, 1101.0f});
  EXPECT_EQ(sea.burning_after(0.25), 0);
}

TEST(ShipFires, SailWithTheirShip) {
  BurningSea sea(1);
  Ship& ship = *sea.sim.player();
  sea.burn(0, 0.2);
  for (const Vec2& pos : {Vec2(0.0f), Vec2(300.0f, 0.0f)}) {
    sea.place(ship, pos);
    for (int i = 0; i < 60; ++i) {
      sea.fires.frame(STEP);
      sea.frame(STEP);
    }
    int flames = 0;
    for (const auto& sprite : sea.sprites()) {
      if (sprite.extra.y != static_cast<float>(FxLook::FLAME)) continue;
      const Vec3 at(sprite.transform[3]);
      EXPECT_LT(engine::distance(engine::flat(at), pos), ship.hull_length());
      EXPECT_GT(at.y, 0.0f);
      ++flames;
    }
    EXPECT_GT(flames, 10);
  }
}

TEST(ShipFires, TheSmokeOfOneThatIsOutBlowsAwayWhileAnotherIsLit) {
  BurningSea sea(3);
  const auto smoke_after = [&](int frames) {  // over the second ship
    for (int i = 0; i < frames; ++i) {
      sea.fires.frame(STEP);
      sea.frame(STEP);
    }
    return std::ranges::count_if(sea.sprites(), [&](const auto& sprite) {
      const Vec2 at = engine::flat(Vec3(sprite.transform[3]));
      return sprite.extra.y == static_cast<float>(FxLook::SMOKE) &&
             engine::distance(at, sea.sim.ships()[1].pos2()) < 50.0;
    });
  };
  sea.burn(1, 0.4);
  const auto before = smoke_after(90);
  EXPECT_GT(before, 10);
  sea.burn(1, 0.9);
  smoke_after(10);
  sea.burn(2, 0.4);
  EXPECT_GT(smoke_after(10), before / 2);
}

TEST(ShipFires, SmokeBlackOverShipsThatAreNearlyLost) {
  BurningSea sea(2);
  const auto brightness = [&](double hull) {  // of the smoke
    sea.burn(1, hull);
    for (int i = 0; i < 60; ++i) {
      sea.fires.frame(STEP);
      sea.frame(STEP);
    }
    float sum = 0.0f, count = 0.0f;
    for (const auto& sprite : sea.sprites()) {
      if (sprite.extra.y != static_cast<float>(FxLook::SMOKE)) continue;
      sum += glm::length(Vec3(sprite.transform[2]));
      ++count;
    }
    EXPECT_GT(count, 10.0f);
    return sum / count;
  };
  const float pale = brightness(0.45);
  EXPECT_LT(brightness(0.05), 0.5f * pale);
}

TEST(ShipFires, BurnUntilTheDeckIsUnderWater) {
  BurningSea sea(2);
  Ship& ship = sea.sim.ships()[1];
  sea.burn(1, 0.0);
  EXPECT_EQ(sea.burning_after(0.25), 1);
  sea.sim.referee.eliminate(ship, nullptr, Cause::SUNK);
  sea.step();
  sea.frame(0.1);
  EXPECT_EQ(sea.burning_after(0.25), 1);
  const double seconds = sea.view(ship).seconds_sinking();
  sea.frame(0.6 * seconds);
  EXPECT_LT(sea.view(ship).pose()[3].y, -2.0f);
  EXPECT_EQ(sea.burning_after(0.25), 0);
}

TEST(ShipFires, MakeWayForADeckBattle) {
  BurningSea sea(2);
  Ship &own = sea.sim.ships()[0], &foe = sea.sim.ships()[1];
  sea.place(foe, {9.0f, 0.0f});
  sea.scene.camera.pos = {0.0f, 12.0f, -20.0f};
  sea.burn(0, 0.2);
  const auto highest_flame = [&] {
    for (int i = 0; i < 90; ++i) {
      sea.step();
      sea.fires.frame(STEP);
      sea.frame(STEP, 1);
    }
    float highest = 0.0f;
    for (const auto& sprite : sea.sprites()) {
      if (sprite.extra.y == static_cast<float>(FxLook::FLAME))
        highest = std::max(highest, glm::length(Vec3(sprite.transform[1])));
    }
    return highest;
  };
  const float before = highest_flame();
  EXPECT_GT(before, 3.0f);
  sea.boarding.start(own, foe);
  EXPECT_LT(highest_flame(), 0.5f * before);
}

}  // namespace
}  // namespace kav
