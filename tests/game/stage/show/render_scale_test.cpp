#include "game/stage/show/render_scale.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

constexpr int FPS = 60;

ScaleState at(double scale) { return {.scale = scale, .top = 0.85}; }

TEST(RenderScale, TheCardsOwnTimeDecidesWhereItIsKnown) {
  struct Case {
    double scale, card_ms, then;
  };
  for (const Case& c : {Case{0.85, 20.0, 0.80}, {0.80, 10.0, 0.85}, {0.80, 15.0, 0.80}, {0.70, 20.0, 0.70}}) {
    const ScaleState state = dyn_step(at(c.scale), {c.card_ms, 30.0, 5.0}, FPS);
    EXPECT_NEAR(state.scale, c.then, 1e-9) << c.scale << " at " << c.card_ms;
    EXPECT_EQ(state.why, "gpu");
  }
}

TEST(RenderScale, AStepDownThatDoesntHelpIsUndoneAndNothingIsTriedForAWhile) {
  ScaleState state = dyn_step(at(0.85), {0.0, 20.0, 5.0}, FPS);
  EXPECT_NEAR(state.scale, 0.80, 1e-9);
  state = dyn_step(state, {0.0, 19.5, 5.0}, FPS);
  EXPECT_NEAR(state.scale, 0.85, 1e-9);
  for (int period = 0; period < 6; ++period) {
    state = dyn_step(state, {0.0, 20.0, 5.0}, FPS);
    EXPECT_EQ(state.why, "frame-hold");
  }
  EXPECT_NEAR(dyn_step(state, {0.0, 20.0, 5.0}, FPS).scale, 0.80, 1e-9);
}

TEST(RenderScale, FewerPixelsDontHelpABusyProcessor) {
  const ScaleState state = dyn_step(at(0.85), {0.0, 20.0, 14.0}, FPS);
  EXPECT_NEAR(state.scale, 0.85, 1e-9);
  EXPECT_EQ(state.why, "frame-cpu");
}

TEST(RenderScale, AFailedStepUpMakesTheNextOneWaitLonger) {
  ScaleState state = at(0.75);
  for (int period = 0; period < 2; ++period) state = dyn_step(state, {0.0, 16.8, 5.0}, FPS);
  EXPECT_NEAR(state.scale, 0.80, 1e-9);
  state = dyn_step(state, {0.0, 20.0, 5.0}, FPS);
  EXPECT_NEAR(state.scale, 0.75, 1e-9);
  EXPECT_EQ(state.need, 4);
}

TEST(RenderScale, HitchesDontCount) {
  RenderScale scale;
  scale.reset(0.85);
  for (int frame = 0; frame < 30; ++frame) scale.add_frame(0.3, 5.0, 0.0, FPS);
  EXPECT_NEAR(scale.scale(), 0.85, 1e-9);
  for (int frame = 0; frame < 260; ++frame) scale.add_frame(0.02, 5.0, 0.0, FPS);
  EXPECT_NEAR(scale.scale(), 0.80, 1e-9);
}

TEST(RenderScale, WhatWasSlowOnceIsForgotten) {
  RenderScale scale;
  scale.reset(0.85);
  for (const auto& [card_ms, then] : {std::pair(20.0, 0.80), {10.0, 0.85}}) {
    for (int frame = 0; frame < 251; ++frame) scale.add_frame(0.02, 5.0, card_ms, FPS);
    EXPECT_NEAR(scale.scale(), then, 1e-9);
  }
}

}  // namespace
}  // namespace kav
