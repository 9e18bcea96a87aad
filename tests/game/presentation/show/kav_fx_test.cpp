#include "game/presentation/show/kav_fx.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

using engine::Vec3;
using Answer = FxGovernor::Answer;

struct FxTest : testing::Test {
  void SetUp() override { fx.frame(0.0); }
  Vec3 ahead(double m) const { return {0.0, 0.0, -m}; }

  engine::Scene scene;
  Fx fx{scene, FxTextures()};
};

TEST_F(FxTest, TheGovernorRefusesWhatIsFarUnseenOrTooMuch) {
  FxGovernor governor;
  governor.apply_quality({.starts = 40, .live = 110});
  governor.begin_frame(scene.camera, 0);
  struct Case {
    FxGovernor::Request request;
    Answer answer;
  };
  const std::array cases{
      Case{{.pos = ahead(1299)}, Answer::YES},
      Case{{.pos = ahead(1301)}, Answer::TOO_FAR},
      Case{{.pos = ahead(-17.9)}, Answer::YES},  // behind the camera by less than its radius and a margin
      Case{{.pos = ahead(-18.1)}, Answer::OUT_OF_VIEW},
      Case{{.pos = ahead(-100), .any_view = true}, Answer::YES},
      Case{{.pos = {300, 0, -100}}, Answer::OUT_OF_VIEW},
      Case{{.pos = ahead(200), .emitters = 21}, Answer::YES},  // 24 in all
      Case{{.pos = ahead(200)}, Answer::TOO_MANY_STARTS},
      Case{{.pos = ahead(100), .emitters = 16}, Answer::YES},  // near ones may use all 40
      Case{{.pos = ahead(100)}, Answer::TOO_MANY_STARTS},
  };
  for (std::size_t i = 0; i < cases.size(); ++i) EXPECT_EQ(governor.ask(cases[i].request), cases[i].answer) << i;

  governor.begin_frame(scene.camera, 65);
  EXPECT_EQ(governor.ask({.pos = ahead(200), .emitters = 2}), Answer::TOO_MANY_LIVE);
  governor.begin_frame(scene.camera, 109);
  EXPECT_EQ(governor.ask({.pos = ahead(10), .emitters = 5}), Answer::TOO_MANY_LIVE);
  EXPECT_EQ(governor.ask({.pos = ahead(10), .emitters = 5, .live_emitters = 4}), Answer::YES);
}

TEST_F(FxTest, APoolLendsEachEffectOnceAFrame) {
  FxPool pool(fx, {.parts = {{}}}, 4);
  for (int i = 0; i < 4; ++i) EXPECT_TRUE(pool.take(ahead(20)));
  EXPECT_FALSE(pool.take(ahead(20)));
  EXPECT_EQ(fx.governor().given(Answer::JUST_STARTED), 1);
  fx.frame(0.01);
  EXPECT_TRUE(pool.take(ahead(20)));
}

TEST_F(FxTest, EmittersCountAsLiveUntilTheLastParticleIsGone) {
  struct Case {
    double life, explosiveness, seconds;
  };
  for (const Case& c : {Case{2.0, 1.0, 2.5}, {3.2, 0.8, 4.58}}) {
    Fx own(scene, FxTextures());
    FxPool pool(own, {.parts = {{.life = c.life, .explosiveness = c.explosiveness}}}, 1);
    own.frame(0.0);
    pool.play(ahead(20));
    own.frame(c.seconds - 0.01);
    EXPECT_EQ(own.governor().live(), 1);
    own.frame(0.02);
    EXPECT_EQ(own.governor().live(), 0);
  }
}

TEST_F(FxTest, WhatWasChangedForOneHappeningIsForgottenByTheNext) {
  FxPool pool(fx, {.parts = {{.amount = 10}, {.amount = 3}}}, 1);
  fx.apply_quality({.particles = 0.5});
  FxEffect* const first = pool.take(ahead(20));
  first->part(0).color = {0, 0, 0};
  first->send(0, 0.2);
  first->show_part(1, false);
  first->start();
  fx.frame(0.01);
  EXPECT_EQ(fx.particles().count(), 1u);
  pool.play(ahead(20));
  fx.frame(0.01);
  EXPECT_EQ(fx.particles().count(), 5u + 3u) << "few particles are never thinned out";
  EXPECT_EQ(first->part(0).color, engine::Color());
}

TEST_F(FxTest, AnEffectStaysOnTheShipThatItFollowsAndAboveTheSea) {
  FxPool pool(fx, {.parts = {{.continuous = true, .local = true}}}, 1);
  engine::Mat4 ship(1.0f);
  FxEffect* const effect = pool.take({2, 5, 0});
  effect->start();
  effect->follow(ship, 1.0);
  ship[3] = {10, 0, -30, 1};
  fx.frame(0.5);
  EXPECT_EQ(Vec3(effect->place()[3]), Vec3(12, 5, -30));
  ship[3].y = -20.0f;
  fx.frame(0.4);
  EXPECT_EQ(effect->place()[3].y, 0.0f);
  fx.frame(0.2);
  fx.frame(2.0);
  EXPECT_EQ(fx.particles().count(), 0u) << "it stops with the ride";

  effect->follow(ship, 1.0);
  ASSERT_EQ(pool.take({2, 5, 0}), effect);
  fx.frame(0.1);
  EXPECT_EQ(Vec3(effect->place()[3]), Vec3(2, 5, 0)) << "what comes next doesn't ride along";
}

TEST_F(FxTest, FlashesLightTheirSurroundingsForAMoment) {
  FxPool pool(fx, {.parts = {{}}, .gleam = {.energy = 2.0, .reach = 10.0, .seconds = 0.2}}, 1);
  pool.play(ahead(20));
  fx.frame(0.1);
  ASSERT_EQ(scene.lamps.size(), 1u);
  EXPECT_NEAR(scene.lamps[0].energy, 1.0, 1e-6);
  fx.frame(0.11);
  EXPECT_TRUE(scene.lamps.empty());
}

TEST_F(FxTest, OfManyLightsTheStrongestNearTheCameraAreShown) {
  for (const double away : {300.0, 30.0, 200.0, 10.0, 20.0}) fx.shine({.pos = ahead(away)});
  fx.shine({.pos = ahead(100), .energy = 20.0});
  fx.frame(0.0);
  ASSERT_EQ(scene.lamps.size(), 4u);
  for (const auto& [lamp, away] : {std::pair{0u, 100.0}, {1u, 10.0}, {2u, 20.0}, {3u, 30.0}}) {
    EXPECT_EQ(scene.lamps[lamp].pos, ahead(away));
  }
}

}  // namespace
}  // namespace kav
