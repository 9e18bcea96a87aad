#include "game/world/show/island_show.h"

#include <gtest/gtest.h>

#include <glm/gtc/matrix_transform.hpp>

#include "game/world/show/huts.h"
#include "game/world/show/island_style.h"

namespace kav {
namespace {

using engine::InstancesNode;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

std::vector<const InstancesNode*> batches_of(const engine::Scene& scene) {
  std::vector<const InstancesNode*> batches;
  for (const auto& node : scene.root.children().at(0)->children()) {
    if (node->kind() == engine::Node::Kind::INSTANCES) batches.push_back(static_cast<const InstancesNode*>(node.get()));
  }
  return batches;
}

bool is_among(std::string_view name, std::initializer_list<std::string_view> beginnings) {
  return std::ranges::any_of(beginnings, [&](std::string_view beginning) { return name.starts_with(beginning); });
}

double radius_of(const InstancesNode& batch, const InstancesNode::Instance& thing) {
  return is_among(batch.name, {"Palms", "Hut"}) ? 0.5 : glm::length(Vec3(thing.transform[0]));
}

TEST(IslandShow, NothingStandsOnACacheOrBetweenItAndTheSea) {
  const World world(Mode::QUICK, engine::Random(3));
  engine::Scene scene;
  const IslandShow islands(scene, world, IslandTextures(), LootMeshes());
  std::map<std::string, int> counts;
  for (const InstancesNode* batch : batches_of(scene)) {
    if (is_among(batch->name, {"Terrain", "Jungle"})) continue;  // whole regions
    for (const InstancesNode::Instance& thing : batch->instances) {
      ++counts[batch->name];
      const Vec3 pos(thing.transform[3]);
      ASSERT_LE(glm::distance(pos, batch->bounds.center), batch->bounds.radius);
      const double radius = radius_of(*batch, thing);
      for (const LootAnchor& anchor : world.loot_anchors()) {
        for (float away = 0.0f; away <= 12.0f; away += 3.0f) {
          const Vec2 seen = engine::flat(anchor.pos) + anchor.facing * away;
          ASSERT_GT(engine::distance(engine::flat(pos), seen), radius + 1.0) << batch->name;
        }
      }
    }
  }
  for (const char* name : {"Treetops", "Bushes", "Ferns", "Palms", "Rocks", "Stacks", "HutBarrels", "HutCrates"}) {
    EXPECT_GT(counts[name], 40) << name;
  }
}

TEST(IslandShow, WhatStandsOnAnIslandTouchesItsGround) {
  const World world(Mode::QUICK, engine::Random(3));
  engine::Scene scene;
  const IslandShow islands(scene, world, IslandTextures(), LootMeshes());
  for (const InstancesNode* batch : batches_of(scene)) {
    if (is_among(batch->name, {"Terrain", "Jungle", "Treetops"})) continue;  // leaves stand on trunks
    for (const InstancesNode::Instance& thing : batch->instances) {
      const Vec3 pos(thing.transform[3]);
      ASSERT_NEAR(pos.y, world.height_at(engine::flat(pos)), 1.0) << batch->name;
      ASSERT_GT(thing.transform[1].y, 0.0f) << batch->name << " stand on their feet";
    }
  }
}

// Ships come up to the circle.
TEST(IslandShow, NoRockReachesBeyondItsIslandsCircle) {
  const World world(Mode::QUICK, engine::Random(5));
  engine::Scene scene;
  const IslandShow islands(scene, world, IslandTextures(), LootMeshes());
  for (const InstancesNode* batch : batches_of(scene)) {
    if (!is_among(batch->name, {"Rocks", "Stacks"})) continue;
    for (const InstancesNode::Instance& rock : batch->instances) {
      const Vec2 pos = engine::flat(Vec3(rock.transform[3]));
      const double radius = glm::length(Vec3(rock.transform[0]));
      EXPECT_TRUE(std::ranges::any_of(world.islands(), [&](const IslandInfo& island) {
        return engine::distance(island.pos, pos) + radius < island.radius + 0.01;
      }));
    }
  }
}

TEST(IslandShow, TheHarboursVillageLooksAtTheShipsThatWait) {
  const World world(Mode::HARBOR, engine::Random(3));
  const std::vector<Hut> huts = find_huts(world);
  ASSERT_GE(huts.size(), 3u);
  for (const Hut& hut : huts) {
    const IslandInfo& island = world.islands()[hut.island];
    EXPECT_GT(island.village, 0);
    EXPECT_GT(glm::dot(hut.facing, engine::normalized(-island.pos)), 0.5f);
    EXPECT_GT(world.height_at(hut.pos), 0.5);
    for (const Hut& other : huts) EXPECT_TRUE(&other == &hut || engine::distance(other.pos, hut.pos) >= 10.0);
  }
}

TEST(IslandShow, NothingStandsBetweenTheVillageAndTheSea) {
  const IslandTextures textures;
  const LootMeshes meshes;
  for (const std::uint64_t seed : {3, 4, 5, 6}) {
    const World world(Mode::HARBOR, engine::Random(seed));
    engine::Scene scene;
    const IslandShow islands(scene, world, textures, meshes);
    const std::vector<Hut> huts = find_huts(world);
    std::size_t houses = 0;
    for (const InstancesNode* batch : batches_of(scene)) {
      houses += batch->name == "Village";
      if (!is_among(batch->name, {"Treetops", "Bushes", "Ferns", "Palms", "Rocks", "Stacks"})) continue;
      for (const InstancesNode::Instance& thing : batch->instances) {
        for (const Hut& hut : huts) {
          const Vec2 way = engine::flat(Vec3(thing.transform[3])) - hut.pos;
          const float ahead = engine::clamp(glm::dot(way, hut.facing), 0.0f, 12.0f);
          EXPECT_GT(glm::length(way - hut.facing * ahead), radius_of(*batch, thing) + 2.9) << batch->name;
        }
      }
    }
    EXPECT_EQ(houses, huts.size());
  }
}

// Of each island one sees what the others lack.
TEST(IslandStyle, AllKindsComeAboutEquallyOften) {
  const World world(Mode::BR, engine::Random(3));
  std::map<IslandStyle::Cover, int> covers;
  std::map<double, int> stones;
  for (const IslandInfo& island : world.islands()) {
    const IslandStyle style = style_of(world, island);
    ++covers[style.cover];
    ++stones[style.stone];
    EXPECT_EQ(style.blossoms > 0.0, style.cover == IslandStyle::Cover::BLOSSOMS);
  }
  EXPECT_EQ(covers.size(), 5u);
  EXPECT_EQ(stones.size(), 3u);
  for (const auto& [cover, count] : covers) EXPECT_GT(count, 20);
  for (const auto& [stone, count] : stones) EXPECT_GT(count, 80);
}

class PropBatchesTest : public testing::Test {
 protected:
  PropBatchesTest() {
    _island.pos = {500.0f, 0.0f};
    for (int i = 0; i < 30; ++i) {
      const float size = i % 2 ? 1.0f : 2.0f;
      things.push_back({glm::scale(glm::translate(engine::Mat4(1.0f), Vec3(300 + 15 * i, 0, 0)), Vec3(size)), {}});
    }
  }
  std::vector<InstancesNode*> add(PropBatches::Kind kind) {
    batches.add(batches.define(std::move(kind)), _island, things);
    std::vector<InstancesNode*> nodes;
    for (const auto& node : _parent.children()) nodes.push_back(static_cast<InstancesNode*>(node.get()));
    return nodes;
  }

  std::vector<PropBatches::Thing> things;

 private:
  engine::Node _parent;
  IslandInfo _island;

 protected:
  PropBatches batches{_parent};
};

Vec4 shown_m(const PropBatches::Detail& detail) {
  for (const engine::Params::Entry& entry : detail.material->params.entries()) {
    if (entry.name == "shown_m") return std::get<Vec4>(entry.data);
  }
  return Vec4(0.0f);
}

// Each thing has a detail at every distance up to the last one, wherever in its patch it stands: a patch is drawn while
// any of its things may ask for it.
TEST_F(PropBatchesTest, APatchIsDrawnWhileAnyOfItsThingsIsThere) {
  const auto leaves = [] { return std::make_shared<engine::Material>("leaves"); };
  const std::vector<PropBatches::Detail> details{{nullptr, leaves(), 0.0, 100.0}, {nullptr, leaves(), 100.0, 400.0}};
  const std::vector<InstancesNode*> nodes = add({"Trees", details});
  const Vec4 goes = shown_m(details[0]), comes = shown_m(details[1]);
  EXPECT_LT(goes.y, 0.0f);
  EXPECT_EQ(Vec2(goes.z, goes.w), Vec2(100.0f, 125.0f));
  EXPECT_EQ(Vec2(comes.x, comes.y), Vec2(100.0f, 125.0f));
  for (const double reach : {1.0, 0.5, 3.0}) {
    batches.set_reach(reach);
    std::size_t count = 0;
    for (std::size_t i = 0; i < nodes.size(); i += 2) {
      const InstancesNode &near = *nodes[i], &far = *nodes[i + 1];
      const double edge = near.bounds.radius;
      EXPECT_EQ(near.range_begin, 0.0);
      EXPECT_DOUBLE_EQ(near.range_end, edge + 1.25 * 2.0 * 100.0 * reach);
      EXPECT_DOUBLE_EQ(far.range_begin, std::max(0.0, 100.0 * reach - edge));
      EXPECT_DOUBLE_EQ(far.range_end, edge + 1.25 * 2.0 * 400.0 * reach);
      EXPECT_LT(edge, 150.0);
      count += near.instances.size();
    }
    EXPECT_EQ(count, things.size());
  }
}

TEST_F(PropBatchesTest, WhereLessIsAskedForEveryOtherThingGoesNotAWholeCorner) {
  const std::vector<InstancesNode*> nodes = add({"Bushes", {{nullptr, nullptr, 0.0, 100.0}}, true});
  batches.set_density(0.5);
  for (const InstancesNode* node : nodes) {
    ASSERT_EQ(node->shown, (node->instances.size() + 1) / 2);
    std::vector<float> places;
    for (std::size_t i = 0; i < node->shown; ++i) places.push_back(node->instances[i].transform[3].x);
    std::sort(places.begin(), places.end());
    for (std::size_t i = 1; i < places.size(); ++i) EXPECT_LE(places[i] - places[i - 1], 45.0f);
    EXPECT_GE(places.back() - places.front(), 15.0f * static_cast<float>(node->instances.size() - 3));
  }
  batches.set_density(1.0);
  for (const InstancesNode* node : nodes) EXPECT_GE(node->shown, node->instances.size());
}

}  // namespace
}  // namespace kav
