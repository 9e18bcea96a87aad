#include "engine/show/draw_list.h"

#include <gtest/gtest.h>

#include <glm/gtc/matrix_transform.hpp>

namespace engine {
namespace {

MeshRef box(const MaterialRef& material, const MaterialRef& second = nullptr) {
  MeshBuilder builder;
  builder.box(Vec3(0.0f), Vec3(2.0f));
  std::vector<Surface> surfaces{builder.take(material)};
  if (second) {
    builder.box(Vec3(0.0f), Vec3(2.0f));
    surfaces.push_back(builder.take(second));
  }
  return std::make_shared<Mesh>(std::move(surfaces));
}

MaterialRef glass(int priority = 0, double sort_offset = 0.0) {
  const auto material = std::make_shared<Material>();
  material->blend = Blend::ALPHA;
  material->priority = priority;
  material->sort_offset = sort_offset;
  return material;
}

// The camera stands at the origin and looks along −z, with a right angle of view in both directions.
struct DrawListTest : testing::Test {
  DrawListTest() { scene.camera.fov_deg = 90.0; }

  MeshNode& add(const MeshRef& mesh, const Vec3& pos, const MaterialRef& material = nullptr) {
    auto& node = scene.root.make<MeshNode>("", mesh, material);
    node.place(pos);
    return node;
  }
  void gather() { list.gather(scene, 1.0); }

  // Where a call's instances stand, along one axis.
  std::vector<float> places(const DrawCall& call, int axis) const {
    std::vector<float> result;
    for (std::uint32_t i = call.first; i < call.first + call.count; ++i) {
      result.push_back(list.instances[i].rows[static_cast<std::size_t>(axis)].w);
    }
    return result;
  }

  Scene scene;
  DrawList list;
  const MaterialRef wood = std::make_shared<Material>(), iron = std::make_shared<Material>();
};

TEST_F(DrawListTest, OneCallForAllOfOneMeshAndMaterial) {
  const MeshRef mast = box(iron), hull = box(wood);
  add(hull, {1, 0, -10}).extra = Vec4(1, 2, 3, 4);
  add(mast, {2, 0, -10});
  add(hull, {3, 0, -10});
  add(hull, {4, 0, -10}, iron);
  auto& batch = scene.root.make<InstancesNode>("Props", hull);
  batch.place({5, 0, -10});
  batch.instances.resize(3);
  batch.instances[1].transform[3].x = 1.0f;
  batch.shown = 2;
  gather();

  ASSERT_EQ(list.opaque.size(), 3u);
  EXPECT_EQ(list.opaque[0].material, wood.get());
  EXPECT_EQ(places(list.opaque[0], 0), (std::vector<float>{1, 3, 5, 6}));
  EXPECT_EQ(list.instances[list.opaque[0].first].extra, Vec4(1, 2, 3, 4));
  EXPECT_EQ(list.opaque[1].mesh, mast.get());
  EXPECT_EQ(places(list.opaque[1], 0), (std::vector<float>{2}));
  EXPECT_EQ(list.opaque[2].mesh, hull.get());
  EXPECT_EQ(places(list.opaque[2], 0), (std::vector<float>{4}));
}

TEST_F(DrawListTest, AThingStandsInItsParentsFrameWhateverLiesBetween) {
  auto& ship = scene.root.make<Node3>("Ship");
  ship.place({1, 0, -20}, PI / 2, 2.0);  // she heads for +x
  ship.make<Node>("Guns").make<MeshNode>("Gun", box(iron)).place({0, 1, 3});
  gather();
  const DrawCall& gun = list.opaque.at(0);
  EXPECT_NEAR(places(gun, 0).at(0), 7.0, 1e-5);
  EXPECT_NEAR(places(gun, 1).at(0), 2.0, 1e-5);
  EXPECT_NEAR(places(gun, 2).at(0), -20.0, 1e-5);
}

TEST_F(DrawListTest, ARehearsalHasAllThatMayEverBeDrawnButNothingToSee) {
  add(box(wood), {0, 0, 50});
  add(box(iron), {0, 0, -10}).visible = false;
  scene.root.make<InstancesNode>("Smoke", box(glass()));
  gather();
  EXPECT_TRUE(list.opaque.empty() && list.transparent.empty());
  list.rehearsing = true;
  gather();
  EXPECT_EQ(list.opaque.size(), 2u);
  EXPECT_EQ(list.transparent.size(), 1u);
  for (const InstanceData& instance : list.instances) EXPECT_EQ(instance.rows, (std::array<Vec4, 3>{}));
}

TEST_F(DrawListTest, EachSurfaceIsDrawnByItsOwnMaterial) {
  const MaterialRef pane = glass();
  const MeshRef cabin = box(wood, pane);
  for (const float x : {1.0f, 2.0f}) add(cabin, {x, 0, -10});
  gather();
  ASSERT_EQ(list.opaque.size(), 1u);
  EXPECT_EQ(list.opaque[0].surface, 0u);
  EXPECT_EQ(list.opaque[0].count, 2u);
  ASSERT_EQ(list.transparent.size(), 1u);
  EXPECT_EQ(list.transparent[0].surface, 1u);
  EXPECT_EQ(list.transparent[0].material, pane.get());
  EXPECT_EQ(list.transparent[0].count, 2u);
}

TEST_F(DrawListTest, WhatIsOutOfViewIsLeftOut) {
  const MeshRef mesh = box(wood);  // its bounds have a radius of 1.73
  struct Case {
    const char* name;
    Vec3 pos;
    bool seen;
    std::function<void(MeshNode&)> change = [](MeshNode&) {};
  };
  const Case cases[] = {
      {"ahead", {0, 0, -10}, true},
      {"behind", {0, 0, 10}, false},
      {"at the right edge", {12, 0, -10}, true},
      {"outside the right edge", {13, 0, -10}, false},
      {"outside the left edge", {-13, 0, -10}, false},
      {"above", {0, 13, -10}, false},
      {"below", {0, -13, -10}, false},
      {"beyond the far end", {0, 0, -9010}, false},
      {"scaled into view",
       {13, 0, -10},
       true,
       [](MeshNode& node) {
         node.place({13, 0, -10}, 0.0, 2.0);
       }},
      {"hidden", {0, 0, -10}, false, [](MeshNode& node) { node.visible = false; }},
      {"too far for its range", {0, 0, -10}, false, [](MeshNode& node) { node.range_end = 9.0; }},
      {"too near for its range", {0, 0, -10}, false, [](MeshNode& node) { node.range_begin = 11.0; }},
      {"within its range", {0, 0, -10}, true, [](MeshNode& node) { node.range_begin = 9.0, node.range_end = 11.0; }},
      {"without a mesh", {0, 0, -10}, false, [](MeshNode& node) { node.mesh = nullptr; }},
  };
  for (const Case& c : cases) {
    scene.root.clear();
    c.change(add(mesh, c.pos));
    gather();
    EXPECT_EQ(list.opaque.size(), c.seen ? 1u : 0u) << c.name;
  }

  scene.root.clear();
  auto& batch = scene.root.make<InstancesNode>("Sparks", mesh);
  batch.place({0, 0, 100});
  batch.instances.resize(1);
  gather();
  EXPECT_EQ(list.opaque.size(), 1u) << "without bounds, never left out";
  batch.bounds = {Vec3(0.0f), 5.0f};
  gather();
  EXPECT_TRUE(list.opaque.empty());
}

TEST_F(DrawListTest, ThingsOfABatchComeAndGoOneByOne) {
  auto& batch = scene.root.make<InstancesNode>("Trees", box(wood));
  const auto plant = [&](float x, float away, float size) {
    batch.instances.push_back({glm::scale(glm::translate(Mat4(1.0f), Vec3(x, 0, -away)), Vec3(size))});
  };
  plant(0, 3, 1);
  plant(1, 10, 1);
  plant(2, 30, 1);
  plant(3, 30, 4);
  plant(4, 10, 4);
  batch.each_begin = 5.0f;
  batch.each_end = 20.0f;
  gather();
  ASSERT_EQ(list.opaque.size(), 1u);
  EXPECT_EQ(places(list.opaque[0], 0), (std::vector<float>{1, 3})) << "the larger, the farther";
}

TEST_F(DrawListTest, WhatItsProgramStretchesIsDrawn) {
  const Vec4 none(0.0f), way(0, 0, -5, 0), from(2, 0, -5, 1);
  auto& ropes = scene.root.make<InstancesNode>("Ropes", box(wood));
  ropes.instances.push_back({Mat4(none, none, way, from)});
  gather();
  ASSERT_EQ(list.opaque.size(), 1u);
  EXPECT_EQ(places(list.opaque[0], 0), std::vector<float>{2});
}

TEST_F(DrawListTest, OpaqueThingsAreDrawnFromNearToFar) {
  const MeshRef mesh = box(wood);
  for (const float away : {20.0f, 10.0f, 30.0f}) add(mesh, {0, 0, -away});
  gather();
  ASSERT_EQ(list.opaque.size(), 1u);
  EXPECT_EQ(places(list.opaque[0], 2), (std::vector<float>{-10, -20, -30}));
}

TEST_F(DrawListTest, OpaqueThingsAreDrawnByPriority) {
  wood->priority = 1;
  add(box(wood), {1, 0, -10});
  add(box(iron), {2, 0, -10});
  gather();
  ASSERT_EQ(list.opaque.size(), 2u);
  EXPECT_EQ(list.opaque[0].material, iron.get());
  EXPECT_EQ(list.opaque[1].material, wood.get());
}

TEST_F(DrawListTest, TransparentThingsAreDrawnByPriorityThenFromFarToNear) {
  const MeshRef mesh = box(nullptr);
  const MaterialRef plain = glass(), early = glass(-1), in_front = glass(0, 25.0);
  add(mesh, {0, 0, -10}, plain);
  add(mesh, {0, 0, -30}, in_front);  // counts as 5 m away
  add(mesh, {0, 0, -20}, plain);
  add(mesh, {0, 0, -5}, early);
  add(mesh, {0, 0, -40}, plain);
  gather();
  ASSERT_EQ(list.transparent.size(), 3u);
  EXPECT_EQ(places(list.transparent[0], 2), (std::vector<float>{-5}));
  EXPECT_EQ(places(list.transparent[1], 2), (std::vector<float>{-40, -20, -10})) << "neighbours become one call";
  EXPECT_EQ(places(list.transparent[2], 2), (std::vector<float>{-30}));
  EXPECT_TRUE(list.opaque.empty());
}

TEST_F(DrawListTest, CastersOutOfViewAreOnlyKeptWhereTheirShadowMayFallIn) {
  scene.sun.toward = normalized(Vec3(1, 1, 0));  // from the right
  const MeshRef mesh = box(wood);
  add(mesh, {0, 0, -10});
  add(mesh, {1, 0, -10}).casts_shadow = false;
  add(mesh, {40, 30, -10});    // beside the view, toward the sun
  add(mesh, {-40, 0, -10});    // away from it
  add(mesh, {900, 900, -10});  // too far to matter
  add(mesh, {2, 0, -500});     // in view, but beyond the shadows
  add(mesh, {0, 0, -12}, glass());
  gather();
  EXPECT_TRUE(list.shadows.empty()) << "the sun casts none yet";

  scene.sun.shadows = Sun::Shadows::ONE;
  gather();
  ASSERT_EQ(list.shadows.size(), 1u);
  EXPECT_EQ(places(list.shadows[0], 0), (std::vector<float>{0, 40}));
  ASSERT_EQ(list.opaque.size(), 1u);
  EXPECT_EQ(places(list.opaque[0], 0), (std::vector<float>{1, 2, 0}));
}

}  // namespace
}  // namespace engine
