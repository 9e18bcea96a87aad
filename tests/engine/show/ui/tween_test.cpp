/*
 * Runs Tweens against a bare Control, without a Ui, and reads the control's fields after a known
 * time. A chain of calls after start() describes steps that follow one another, frame() moves them
 * on, and callbacks write into `log` to show the order. The later tests let several tweens meet on
 * one property, switch motion off and destroy a control in the middle of its own tween.
 */
#include "engine/show/ui/tween.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

class TweenTest : public testing::Test {
 protected:
  // In steps of a sixteenth, which adds up exactly.
  void run(double seconds) {
    // A sixteenth is exact in binary, so run(0.5) is eight frames without rounding and results can
    // be compared with EXPECT_EQ.
    for (double t = 0.0; t < seconds; t += 1.0 / 16.0) tweens.frame(1.0 / 16.0);
  }

  Tweens tweens;
  Control card;
  std::string log;
};

TEST_F(TweenTest, CurvesRunFromNoneToAll) {
  const std::pair<Curve, double> halves[] = {
      {Curve::LINEAR, 0.5},    {Curve::SINE_IN, 0.29289}, {Curve::SINE_IN_OUT, 0.5}, {Curve::QUAD_IN, 0.25},
      {Curve::QUAD_OUT, 0.75}, {Curve::CUBIC_OUT, 0.875}, {Curve::BACK_OUT, 1.0877}};
  for (const auto& [curve, half] : halves) {
    EXPECT_NEAR(along(curve, 0.0), 0.0, 1e-9);
    EXPECT_NEAR(along(curve, 0.5), half, 1e-4) << static_cast<int>(curve);
    EXPECT_NEAR(along(curve, 1.0), 1.0, 1e-9);
  }
}

TEST_F(TweenTest, StepsFollowOneAnotherAndRunBesideEachOther) {
  // beside() makes the next step run together with the one before; then() waits until both are
  // over, at 1 s, although the alpha is done after 0.5.
  tweens.start(card)
      .from(Property::SHIFT_X, 8.0)
      .to(Property::SHIFT_X, 0.0, 1.0)
      .beside()
      .to(Property::ALPHA, 0.0, 0.5)
      .then([&] { log += "moved "; })
      .wait(0.5)
      .to(Property::SCALE, 2.0, 0.5)
      .then([&] { log += "grown"; });
  EXPECT_EQ(card.shift.x, 8.0f);
  run(1.0 / 16.0);  // the first frame shows how it begins
  EXPECT_EQ(card.shift.x, 8.0f);
  run(0.5);
  EXPECT_EQ(card.shift.x, 4.0f);
  EXPECT_EQ(card.modulate.a, 0.0f);
  run(0.5);
  EXPECT_EQ(log, "moved ");
  run(0.75);
  // Half a second of waiting leaves 0.25 of the 0.5 for growing: halfway from 1 to 2.
  EXPECT_EQ(card.scale, Vec2(1.5f));
  run(0.25);
  EXPECT_EQ(log, "moved grown");
  EXPECT_FALSE(tweens.running(card));

  tweens.start(card).to(Property::TURN, 1.0, 0.5).to(Property::TURN, 3.0, 0.5);
  // Uses up the first frame, which does not advance. The 0.75 then fills the first step and
  // reaches halfway from 1 to 3 in the second.
  tweens.frame(0.0);
  tweens.frame(0.75);  // what a step leaves of a frame is the next one's
  EXPECT_EQ(card.turn, 2.0);
}

TEST_F(TweenTest, ANewOneTakesAPropertyOver) {
  double shown = 0.0;
  const auto show = [&](double value) { shown = value; };
  tweens.start(card).to(Property::ALPHA, 0.0, 1.0).to(Property::SHIFT_X, 4.0, 0.5).then([&] { log += "old"; });
  tweens.start(card).count("coins", 0.0, 100.0, 1.0, Curve::LINEAR, show);
  run(0.5);
  // Takes the alpha from the older tween, which still keeps its time and goes on to its shift and
  // its callback. Counters are taken over by their name in the same way.
  tweens.start(card).to(Property::ALPHA, 1.0, 0.25);
  tweens.start(card).count("coins", 7.0, 9.0, 0.5, Curve::LINEAR, show);
  run(1.25);
  EXPECT_EQ(card.modulate.a, 1.0f);
  EXPECT_EQ(shown, 9.0);
  EXPECT_EQ(card.shift.x, 4.0f);
  EXPECT_EQ(log, "old");

  tweens.start(card).count("coins", 0.0, 100.0, 1.0, Curve::LINEAR, show);
  run(0.25);
  tweens.stop(card, "coins");
  show(3.0);
  run(1.0);
  EXPECT_EQ(shown, 3.0);
}

TEST_F(TweenTest, APulseYieldsAndGoesOn) {
  tweens.start(card).to(Property::ALPHA, 0.5, 0.5).to(Property::ALPHA, 1.0, 0.5).forever();
  run(0.5 + 1.0 / 16.0);
  EXPECT_EQ(card.modulate.a, 0.5f);
  // 3.0 lies outside the pulse's range of 0.5 to 1, so the value shows which of the two is
  // writing. The pulse gives way while this one runs and then takes the property back.
  tweens.start(card).to(Property::ALPHA, 3.0, 0.25);
  run(0.25 + 1.0 / 16.0);
  EXPECT_EQ(card.modulate.a, 3.0f);
  run(10.0);
  EXPECT_LT(card.modulate.a, 1.01f);
  tweens.start(card).to(Property::ALPHA, 8.0, 0.5).forever();  // ends the older one
  run(1.0);
  tweens.stop(card, Property::ALPHA);
  // Had the first pulse merely yielded to the second, it would still be running here.
  EXPECT_FALSE(tweens.running(card));
}

TEST_F(TweenTest, WithoutMotionEverythingIsAtItsEndAtOnce) {
  tweens.motion = false;
  tweens.start(card)
      .from(Property::SCALE, 0.5)
      .wait(1.0)
      .to(Property::SCALE, 3.0, 1.0)
      .count("n", 0.0, 5.0, 1.0, Curve::LINEAR, [&](double value) { log += std::to_string(std::lround(value)); })
      .then([&] { log += "done"; });
  // No frame has run: waiting, steps and callbacks are done by the end of the statement, in their
  // order.
  EXPECT_EQ(card.scale, Vec2(3.0f));
  EXPECT_EQ(log, "5done");
  card.modulate.a = 0.3f;
  // An endless tween has no end to jump to, so it rests at its from() value, not at 0.8 or 1.2 nor
  // at the 0.3 set before.
  tweens.start(card).from(Property::ALPHA, 1.0).to(Property::ALPHA, 0.8, 1.0).to(Property::ALPHA, 1.2, 1.0).forever();
  run(1.5);
  EXPECT_EQ(card.modulate.a, 1.0f);
}

TEST_F(TweenTest, ItEndsWithItsControl) {
  auto gone = std::make_unique<Control>();
  // The callback destroys the control that its own tween belongs to, so the steps behind it must
  // not run. It has to wait for a frame, as the next line still uses `gone`.
  tweens.start(*gone).then([&] { gone.reset(); }).wait(0.1).then([&] { log += "late"; });
  tweens.start(*gone).wait(0.1).then([&] { log += "late"; });
  // Starting a tween from within a callback, while frame() is going through them, must work too.
  tweens.start(card).wait(0.1).then([&] { tweens.start(card).then([&] { log += "next"; }); });
  run(1.0);
  EXPECT_EQ(log, "next");
}

}  // namespace
}  // namespace engine
