#include "game/world/show/island_show.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

using engine::InstancesNode;
using engine::Vec2;
using engine::Vec3;

std::vector<const InstancesNode*> batches_of(const engine::Scene& scene) {
  std::vector<const InstancesNode*> batches;
  for (const auto& node : scene.root.children().at(0)->children()) {
    if (node->kind() == engine::Node::Kind::INSTANCES) batches.push_back(static_cast<const InstancesNode*>(node.get()));
  }
  return batches;
}

TEST(IslandShow, NothingStandsOnACacheOrBetweenItAndTheSea) {
  const World world(Mode::QUICK, engine::Random(3));
  engine::Scene scene;
  const IslandShow islands(scene, world, IslandTextures());
  std::map<std::string, int> counts;
  for (const InstancesNode* batch : batches_of(scene)) {
    if (batch->name.starts_with("Terrain") || batch->name.starts_with("Jungle")) continue;  // whole regions
    for (const InstancesNode::Instance& thing : batch->instances) {
      ++counts[batch->name];
      const Vec3 pos(thing.transform[3]);
      ASSERT_LE(glm::distance(pos, batch->bounds.center), batch->bounds.radius);
      const double radius = batch->name == "Palms" ? 0.5 : glm::length(Vec3(thing.transform[0]));
      for (const LootAnchor& anchor : world.loot_anchors()) {
        for (float away = 0.0f; away <= 12.0f; away += 3.0f) {
          const Vec2 seen = engine::flat(anchor.pos) + anchor.facing * away;
          ASSERT_GT(engine::distance(engine::flat(pos), seen), radius + 1.0) << batch->name;
        }
      }
    }
  }
  for (const char* name : {"Treetops", "Bushes", "Palms", "Rocks"}) EXPECT_GT(counts[name], 100) << name;
}

// Of each patch one detail is seen at any distance up to its last one, never two, and never none.
TEST(PropBatches, DetailsTakeTurnsWithDistance) {
  engine::Node parent;
  PropBatches batches(parent);
  IslandInfo island;
  island.pos = {500.0f, 0.0f};
  std::vector<PropBatches::Thing> things(30);
  for (std::size_t i = 0; i < things.size(); ++i) things[i].transform[3] = {300.0f + 15.0f * i, 0.0f, 0.0f, 1.0f};
  const std::vector<PropBatches::Detail> details{{nullptr, nullptr, 0.0, 100.0, true},
                                                 {nullptr, nullptr, 100.0, 400.0}};
  batches.add("Trees", island, things, details);
  for (const double reach : {1.0, 0.5, 3.0}) {
    batches.set_reach(reach);
    std::size_t count = 0;
    for (std::size_t i = 0; i < parent.children().size(); i += 2) {
      const auto& near = static_cast<const InstancesNode&>(*parent.children()[i]);
      const auto& far = static_cast<const InstancesNode&>(*parent.children()[i + 1]);
      EXPECT_EQ(near.range_begin, 0.0);
      EXPECT_DOUBLE_EQ(near.range_end, near.bounds.radius + 100.0 * reach);
      EXPECT_EQ(far.range_begin, near.range_end);
      EXPECT_DOUBLE_EQ(far.range_end, far.bounds.radius + 400.0 * reach);
      EXPECT_LT(near.bounds.radius, 150.0f);
      count += near.instances.size();
    }
    EXPECT_EQ(count, things.size());
  }
}

}  // namespace
}  // namespace kav
