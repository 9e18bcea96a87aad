#include <gtest/gtest.h>

#include "tests/game/naval/sea.h"
#include "tests/game/world/maps.h"

namespace kav {
namespace {

struct LootReplica : testing::Test {
  void glide(double seconds) {
    for (double t = 0.0; t < seconds - 1e-6; t += 0.1) sea.loot.replica_tick(0.1);
  }
  LootEntity crate(int id, const engine::Vec2& pos) {
    return {.id = id, .kind = LootKind::CRATE, .pos = engine::on_sea(pos), .items = {ItemRecord()}};
  }
  double x(int id) { return sea.loot.entity(id)->pos.x; }

  Sea sea{Mode::QUICK, 2, World(Mode::QUICK, engine::Random(5)), Role::REPLICA};
};

TEST_F(LootReplica, CachesThatAreGoneAreTakenByTheirBits) {
  const int caches = sea.loot.cache_count();
  ASSERT_GT(caches, 20);
  int told = 0;
  sea.events.entity_looted.connect([&](const LootEntity&, Ship*) { ++told; });
  const std::array<std::uint8_t, 2> bits{1, 32};  // nothing has the number 0
  sea.loot.apply_looted_bitset(bits);
  sea.loot.apply_looted_bitset(bits);
  EXPECT_FALSE(sea.loot.entity(13));
  EXPECT_EQ(std::ssize(sea.loot.entities()), caches - 1);
  sea.loot.net_looted(14, nullptr);
  sea.loot.net_looted(14, nullptr);
  EXPECT_EQ(told, 1);
}

TEST_F(LootReplica, WhatTheServerAddsHasItsNumbers) {
  sea.loot.net_add(crate(500, {10.0f, 0.0f}));
  sea.loot.net_add(crate(500, {90.0f, 0.0f}));
  sea.loot.net_add(crate(400, {20.0f, 0.0f}));
  sea.loot.net_add(crate(0, {20.0f, 0.0f}));
  EXPECT_EQ(std::ssize(sea.loot.entities()), sea.loot.cache_count() + 2);
  EXPECT_EQ(x(500), 10.0);
  EXPECT_EQ(x(400), 20.0);
  sea.loot.net_remove(400);
  sea.loot.net_add(crate(400, {30.0f, 0.0f}));
  EXPECT_EQ(x(400), 30.0);
  glide(2.0);
  EXPECT_NEAR(x(400), 30.0, 0.1) << "nothing draws it to where it was";
}

TEST_F(LootReplica, CratesGlideOnBetweenTheirPlaces) {
  sea.loot.net_add(crate(500, {0.0f, 0.0f}));
  glide(2.0);
  sea.loot.net_move(500, {1.0f, 0.0f});  // at half a metre a second
  EXPECT_EQ(x(500), 0.0);
  glide(4.0);
  EXPECT_NEAR(x(500), 3.0, 0.5);
  sea.loot.net_move(500, {53.0f, 0.0f});
  EXPECT_NEAR(x(500), 3.0, 0.5);
  glide(4.0);
  EXPECT_NEAR(x(500), 53.0, 0.5);
  sea.loot.net_move(500, {153.0f, 0.0f});
  EXPECT_EQ(x(500), 153.0) << "too far to glide";
}

// After a break of the link he is told which caches are gone, and of the rest what there is.
TEST_F(LootReplica, WhatIsNotToldAnewIsGone) {
  for (const int id : {500, 501}) sea.loot.net_add(crate(id, {10.0f, 0.0f}));
  sea.loot.apply_looted_bitset({});
  glide(1.0);
  sea.loot.net_add(crate(501, {10.0f, 0.0f}));
  sea.loot.net_add(crate(502, {20.0f, 0.0f}));
  EXPECT_TRUE(sea.loot.entity(500)) << "nothing flickers meanwhile";
  glide(5.0);
  EXPECT_FALSE(sea.loot.entity(500));
  EXPECT_TRUE(sea.loot.entity(501));
  EXPECT_TRUE(sea.loot.entity(502));
}

TEST_F(LootReplica, LootingIsToldWhenItGoesOn) {
  std::vector<double> told;
  sea.events.loot_progress.connect([&](Ship&, double progress) { told.push_back(progress); });
  Ship& ship = sea.sim.ships()[0];
  for (const double progress : {0.0, 0.5, 0.5, 0.0}) sea.loot.set_local_progress(ship, progress);
  EXPECT_EQ(told, (std::vector<double>{0.5, 0.0}));
}

}  // namespace
}  // namespace kav
