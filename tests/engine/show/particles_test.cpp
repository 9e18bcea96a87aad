#include "engine/show/particles.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

struct ParticlesTest : testing::Test {
  const std::vector<InstancesNode::Instance>& drawn(std::size_t layer = 0) const {
    return static_cast<const InstancesNode&>(*scene.root.children()[layer]).instances;
  }
  Vec3 place(std::size_t index) const { return Vec3(drawn()[index].transform[3]); }
  Emitter& start(const Emission& emission) {
    Emitter& emitter = particles.make(emission);
    emitter.ride(frame);
    emitter.start();
    return emitter;
  }

  Scene scene;
  Particles particles{scene, {{"Sprites", nullptr}, {"Solids", nullptr, false}}, 1};
  Mat4 frame{Vec4(0, 0, 1, 0), Vec4(1, 0, 0, 0), Vec4(0, 1, 0, 0), Vec4(0, 0, -50, 1)};  // upward, ahead of the camera
};

TEST(LifeCurve, EasesBetweenItsPointsAndHoldsItsEnds) {
  const LifeCurve curve{{0.2f, 0.5f}, {0.4f, 1.0f}, {1.0f, 2.6f}};
  for (const auto& [part, value] :
       {std::pair{0.0f, 0.5f}, {0.25f, 0.578125f}, {0.3f, 0.75f}, {0.4f, 1.0f}, {1.0f, 2.6f}}) {
    EXPECT_NEAR(curve.at(part), value, 1e-5f) << part;
  }
  const LifeRamp ramp{{0.0f, {1, 1, 1, 1}}, {0.5f, {0, 0, 0, 0}}};
  EXPECT_NEAR(ramp.at(0.25f).a, 0.5f, 1e-6f);
  EXPECT_EQ(ramp.at(0.9f), Vec4(0.0f));
}

TEST_F(ParticlesTest, ABurstFliesFallsAndIsGone) {
  start({.amount = 10, .life = 1.0, .speed = 10.0, .gravity = {0, -20, 0}});
  for (int i = 0; i < 30; ++i) particles.frame(1.0 / 60.0);
  ASSERT_EQ(drawn().size(), 10u);
  EXPECT_NEAR(place(0).y, 10.0 * 0.5 - 10.0 * 0.25, 0.2);
  EXPECT_NEAR(place(0).z, -50.0, 1e-4);
  EXPECT_NEAR(drawn()[0].extra.z, 0.5, 0.02) << "its age";
  particles.frame(0.6);
  EXPECT_EQ(particles.count(), 0u);
}

TEST_F(ParticlesTest, WhatIsNotExplosiveComesOneByOneAndGoesOnUntilItIsStopped) {
  Emitter& emitter = start({.amount = 10, .life = 1.0, .explosiveness = 0.0, .continuous = true});
  particles.frame(0.45);
  EXPECT_EQ(drawn().size(), 5u);
  for (int i = 0; i < 30; ++i) particles.frame(0.1);
  EXPECT_GE(drawn().size(), 9u);

  emitter.share = 0.3;
  for (int i = 0; i < 11; ++i) particles.frame(0.1);
  EXPECT_EQ(drawn().size(), 3u);
  emitter.stop();
  particles.frame(0.05);
  EXPECT_GT(particles.count(), 0u) << "what is there lives on";
  particles.frame(1.0);
  EXPECT_EQ(particles.count(), 0u);
}

TEST_F(ParticlesTest, LocalOnesMoveAndGrowWithTheirEmitter) {
  start({.local = true, .place = {0, 0, 1}});
  start({.place = {0, 0, 1}});
  particles.frame(0.1);
  frame = glm::mat4(Vec4(2, 0, 0, 0), Vec4(0, 2, 0, 0), Vec4(0, 0, 2, 0), Vec4(10, 0, -50, 1));
  particles.frame(0.1);
  ASSERT_EQ(drawn().size(), 2u);
  const bool first_is_local = place(0).x > 5.0f;
  const auto& local = drawn()[first_is_local ? 0 : 1];
  const auto& free = drawn()[first_is_local ? 1 : 0];
  EXPECT_EQ(Vec3(local.transform[3]), Vec3(10, 0, -48));
  EXPECT_NEAR(glm::length(Vec3(local.transform[0])), 2.0, 1e-5);
  EXPECT_EQ(Vec3(free.transform[3]), Vec3(0, 1, -50));
}

TEST_F(ParticlesTest, SpritesAreDrawnFromFarToNearAcrossEmitters) {
  for (const float nearer : {10.0f, 40.0f, 30.0f}) start({.place = {nearer, 0, 0}});  // x is the world's z
  start({.nearer = 45.0});
  particles.frame(0.1);
  ASSERT_EQ(drawn().size(), 4u);
  for (const auto& [index, z] : {std::pair{0u, -40.0f}, {1u, -20.0f}, {2u, -10.0f}, {3u, -50.0f}}) {
    EXPECT_EQ(place(index).z, z);
  }
}

TEST_F(ParticlesTest, SmokeGrowsThinBeforeWhatIsWatched) {
  start({.makes_way = true});
  particles.keep_in_sight({0, 0, -100}, 10.0);
  particles.frame(0.1);
  EXPECT_LT(drawn()[0].extra.x, 0.3f);
  particles.keep_in_sight({80, 0, -100}, 10.0);
  particles.frame(0.1);
  EXPECT_EQ(drawn()[0].extra.x, 1.0f);
}

TEST_F(ParticlesTest, NothingIsAllocatedAfterTheFirstPicture) {
  Emitter& emitter = start({.amount = 500});
  particles.frame(0.0);
  const auto* const room = drawn().data();
  particles.frame(0.1);
  emitter.start();
  particles.frame(0.1);
  EXPECT_EQ(drawn().data(), room);
}

}  // namespace
}  // namespace engine
