#include "game/world/show/terrain.h"

#include <gtest/gtest.h>

#include "game/world/show/region_meshes.h"

namespace kav {
namespace {

using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

TEST(Terrain, RingsLieCloseWhereTheBeachEnds) {
  IslandInfo island;
  island.beach_u = 0.05;
  const std::vector<double> narrow{0, 0.0083, 0.0167, 0.025, 0.0333, 0.038, 0.05, 0.3825, 0.715, 1.0, 1.05, 1.13, 1.3};
  const std::vector<double> rings = terrain_rings(island);
  ASSERT_EQ(rings.size(), narrow.size());
  for (std::size_t i = 0; i < rings.size(); ++i) EXPECT_NEAR(rings[i], narrow[i], 5e-5);

  island.beach_u = 0.8;
  EXPECT_EQ(terrain_rings(island).size(), 15u);
  island.large = true;
  island.beach_u = 0.9;
  EXPECT_EQ(terrain_rings(island).size(), 25u);
}

// All islands in one surface, so that each must keep to its own vertices.
TEST(Terrain, TheGroundLiesWhereTheRulesSayAndFacesUp) {
  const World world(Mode::QUICK, engine::Random(3));
  engine::Surface ground;
  for (const IslandInfo& island : world.islands()) {
    const std::size_t first_vertex = ground.vertices.size(), first_index = ground.indices.size();
    add_ground(island, {}, ground);
    for (std::size_t i = first_vertex; i < ground.vertices.size(); ++i) {
      const engine::Vertex& vertex = ground.vertices[i];
      const Vec2 local = engine::flat(vertex.pos) - island.pos;
      ASSERT_NEAR(vertex.pos.y, island.height_local(local), 0.02);
      ASSERT_NEAR(glm::length(vertex.normal), 1.0f, 1e-5f);
      ASSERT_GT(vertex.normal.y, 0.0f);
    }
    for (std::size_t i = first_index; i < ground.indices.size(); i += 3) {
      ASSERT_GE(*std::min_element(&ground.indices[i], &ground.indices[i] + 3), first_vertex);
      const auto corner = [&](std::size_t k) { return ground.vertices[ground.indices[i + k]].pos; };
      ASSERT_GT(glm::cross(corner(2) - corner(0), corner(1) - corner(0)).y, 0.0f);
    }
  }
}

TEST(Terrain, EveryKindOfIslandHasItsOwnGround) {
  const World world(Mode::BR, engine::Random(3));
  for (const IslandInfo& island : world.islands()) {
    const IslandStyle style = style_of(world, island);
    engine::Surface ground;
    add_ground(island, style, ground);
    const double rock_from = island.large ? 26.0 : island.kind == IslandKind::ROCKY ? 4.5 : engine::INF;
    const Vec4 center = ground.vertices[0].color;
    EXPECT_EQ(center.g, island.kind == IslandKind::SANDBAR ? 0.0f : 1.0f);
    EXPECT_EQ(center.a, island.large ? 1.0f : 0.0f);
    for (const engine::Vertex& vertex : ground.vertices) {
      ASSERT_EQ(vertex.color.b > 0.0f, vertex.pos.y > rock_from);
      ASSERT_FLOAT_EQ(vertex.color.r, style.stone);
    }
  }
}

TEST(RegionMeshes, IslandsShareTheMeshOfTheSquareTheyLieIn) {
  RegionMeshes meshes;
  constexpr float SIDE = RegionMeshes::SIDE_M;
  for (const Vec2& pos : {Vec2(-0.5, 0), Vec2(SIDE - 1, 0), Vec2(1, SIDE - 1), Vec2(-SIDE, -SIDE - 1)}) {
    IslandInfo island;
    island.pos = pos;
    meshes.surface_for(island).vertices.push_back({.pos = engine::on_sea(pos)});
  }
  IslandInfo large;
  large.large = true;  // it has a mesh of its own, which is culled by itself
  meshes.surface_for(large).vertices.resize(5);
  engine::Node parent;
  PropBatches batches(parent);
  meshes.build(batches, "Ground", nullptr, {{nullptr, nullptr, 0.0, 100.0}});
  std::multimap<std::string, std::size_t> built;
  for (const auto& node : parent.children()) {
    built.emplace(node->name, static_cast<engine::InstancesNode&>(*node).mesh->surfaces().at(0).vertices.size());
  }
  EXPECT_EQ(built, (std::multimap<std::string, std::size_t>{
                       {"Ground_-1_0", 1}, {"Ground_0_0", 2}, {"Ground_0_0", 5}, {"Ground_-1_-2", 1}}));
}

}  // namespace
}  // namespace kav
