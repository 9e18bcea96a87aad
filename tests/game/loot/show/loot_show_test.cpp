#include "game/loot/show/loot_show.h"

#include <gtest/gtest.h>

#include "game/loot/show/cache_show.h"
#include "game/world/show/huts.h"
#include "tests/game/naval/show/shown_sea.h"

namespace kav {
namespace {

using engine::InstancesNode;
using engine::Vec2;
using engine::Vec3;

struct ShownLoot : ShownSea {
  ShownLoot() : ShownSea(1) {}

  const std::vector<InstancesNode::Instance>& drawn(std::string_view name) const {
    const auto& nodes = scene.root.children();
    const auto node = std::ranges::find_if(nodes, [&](const auto& candidate) { return candidate->name == name; });
    return static_cast<const InstancesNode&>(**node).instances;
  }

  const LootMeshes meshes;
  LootShow floating{scene, loot, ocean, meshes};
  CacheShow caches{scene, Mode::PRACTICE, world, loot, meshes, fx};
};

Vec3 place_of(const InstancesNode::Instance& thing) { return Vec3(thing.transform[3]); }

TEST(LootShow, BarrelsFlyIntoTheWaterFloatAndSink) {
  constexpr double FLOATING_M = 0.25, BOB_M = 0.19;
  ShownLoot sea;
  sea.loot.spawn_drops({0.0f, 0.0f}, std::vector{Items::make(ItemType::SPYGLASS, 1)});
  const Vec2 place = sea.loot.entities().back().pos2();

  struct Moment {
    double time, way, height;
  };
  const double life = LOOT.barrel_despawn;
  for (const auto& [time, way, height] : std::initializer_list<Moment>{
           {0.0, 0.0, 0.0}, {0.4, 0.5, 3.0}, {0.8, 1.0, 0.0}, {life - 3.0, 1.0, 0.0}, {life - 0.01, 1.0, -1.5}}) {
    sea.floating.frame(0.1, time, {0.0f, 0.0f});
    ASSERT_EQ(sea.drawn("Barrels").size(), 1u) << time;
    const Vec3 pos = place_of(sea.drawn("Barrels")[0]);
    EXPECT_LT(engine::distance(engine::flat(pos), place * static_cast<float>(way)), 1e-3) << time;
    EXPECT_NEAR(pos.y, sea.ocean.height_at(pos.x, pos.z) + FLOATING_M + height, BOB_M) << time;
  }
}

TEST(LootShow, ABarrelThatAServerTellsOfFloatsFromTheStart) {
  ShownLoot sea;
  sea.loot.net_add({.id = 900, .kind = LootKind::BARREL, .pos = {5.0f, 0.0f, 0.0f}, .items = {ItemRecord()}});
  for (const double time : {0.0, 0.4, 300.0}) {
    sea.floating.frame(0.1, time, {0.0f, 0.0f});
    ASSERT_EQ(sea.drawn("Barrels").size(), 1u) << time;
    const Vec3 pos = place_of(sea.drawn("Barrels")[0]);
    EXPECT_NEAR(pos.x, 5.0, 1e-3) << time;
    EXPECT_NEAR(pos.y, sea.ocean.height_at(pos.x, pos.z) + 0.25, 0.19) << time;
  }
}

TEST(LootShow, OnlyWhatLiesNearTheFollowedShipIsDrawn) {
  ShownLoot sea;
  sea.loot.spawn_crate_at({5000.0f, 0.0f});  // far from all others
  for (const auto& [x, count] : {std::pair{5000.0f, 1u}, {6095.0f, 1u}, {6105.0f, 0u}}) {
    sea.floating.frame(0.1, 0.0, {x, 0.0f});
    EXPECT_EQ(sea.drawn("Crates").size(), count) << x;
  }
}

const LootAnchor& first_anchor(const ShownLoot& sea, bool chest) {
  return *std::ranges::find_if(sea.world.loot_anchors(), [&](const LootAnchor& candidate) {
    return cache_has_chest(Mode::PRACTICE, candidate.kind, candidate.index) == chest;
  });
}
void loot_cache(ShownLoot& sea, const LootAnchor& anchor) {
  sea.sim.player()->teleport(engine::flat(anchor.pos) + anchor.facing * 25.0f, 0.0);
  for (int i = 0; i < 300 && sea.loot.entity(anchor.index + 1); ++i) sea.loot.tick(STEP);
  ASSERT_EQ(sea.loot.entity(anchor.index + 1), nullptr);
}

TEST(CacheShow, LootedChestsOpenAndVanishAndHutsStayOpen) {
  ShownLoot sea;
  sea.caches.listen(sea.events);
  for (const bool chest : {true, false}) {
    const LootAnchor& anchor = first_anchor(sea, chest);
    sea.scene.camera.pos = anchor.pos;
    const auto degrees_open = [&] {
      const auto away = [&](const InstancesNode::Instance& part) { return glm::distance(place_of(part), anchor.pos); };
      const auto part = std::ranges::min_element(sea.drawn(chest ? "Lids" : "Doors"), {}, away);
      EXPECT_LT(away(*part), 4.0f);
      EXPECT_GE(part->transform[2].y, -1e-3f) << "upward, if at all";
      const float turn = glm::dot(Vec3(part->transform[2]), engine::on_sea(anchor.facing));
      return engine::degrees(std::acos(engine::clamp(turn, -1.0f, 1.0f)));
    };
    sea.caches.frame(10.0);
    EXPECT_NEAR(degrees_open(), 0.0, 0.1);

    loot_cache(sea, anchor);
    const auto bursts = [&] { return sea.fx.governor().given(FxGovernor::Answer::YES); };
    const int before = bursts();
    sea.caches.frame(0.25);
    EXPECT_EQ(bursts(), before + chest) << "only chests throw up their treasure";
    const double ajar = degrees_open();
    EXPECT_GT(ajar, 10.0);
    if (!chest) {
      sea.caches.frame(1.0);
      EXPECT_GT(degrees_open(), ajar + 10.0);
      continue;
    }
    const std::size_t chests = sea.drawn("Chests").size(), particles = sea.fx.particles().count();
    sea.caches.frame(0.5);
    EXPECT_EQ(sea.drawn("Chests").size(), chests) << "it shrinks";
    sea.caches.frame(0.5);
    EXPECT_EQ(sea.drawn("Chests").size(), chests - 1);
    EXPECT_EQ(sea.drawn("Lids").size(), chests - 1);
    sea.fx.frame(0.05);
    EXPECT_GT(sea.fx.particles().count(), particles) << "in a puff";
  }
}

TEST(CacheShow, AWeakMachineShowsLessOfTheTreasure) {
  const auto particles = [](bool lite) {
    ShownLoot sea;
    sea.fx.apply_quality({.lite_chests = lite});
    sea.caches.listen(sea.events);
    const LootAnchor& anchor = first_anchor(sea, true);
    sea.scene.camera.pos = anchor.pos;
    loot_cache(sea, anchor);
    sea.caches.frame(0.25);
    sea.fx.frame(0.3);
    return sea.fx.particles().count();
  };
  EXPECT_GT(particles(true), 0u);
  EXPECT_LT(particles(true), particles(false));
}

TEST(CacheShow, FarCachesShowThroughTheSpyglassAlone) {
  ShownLoot sea;
  sea.scene.camera.pos = {0.0f, 20.0f, 3000.0f};
  sea.caches.frame(0.0);
  EXPECT_EQ(sea.drawn("Chests").size() + sea.drawn("Huts").size(), 0u);
  sea.scene.camera.fov_deg = 5.0;
  sea.caches.frame(0.0);
  EXPECT_EQ(sea.drawn("Chests").size() + sea.drawn("Huts").size(), sea.world.loot_anchors().size());
}

}  // namespace
}  // namespace kav
