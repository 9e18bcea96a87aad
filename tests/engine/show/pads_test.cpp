#include "engine/show/pads.h"

#include <gtest/gtest.h>

#include "engine/maths.h"
#include "engine/show/actions.h"

namespace engine {
namespace {

InputEvent joined(Pads& pads, int pad, PadAxis axis, double value) {
  InputEvent event{
      .kind = InputEvent::Kind::PAD_AXIS, .pad_axis = axis, .pad = pad, .value = static_cast<float>(value)};
  pads.join(event);
  return event;
}

TEST(Pads, WhoeverPushesFarthestHasTheStick) {
  Pads pads;
  const std::tuple<int, float, float> pushes[] = {{0, -1.0f, -1.0f}, {1, 0.02f, -1.0f}, {1, -0.03f, -1.0f},
                                                  {0, -0.4f, -0.4f}, {1, 0.9f, 0.9f},   {0, 0.0f, 0.9f},
                                                  {1, 0.0f, 0.0f}};
  for (const auto& [pad, push, told] : pushes) {
    EXPECT_EQ(joined(pads, pad, PadAxis::LEFT_X, push).value, told) << pad << " " << push;
  }
}

TEST(Pads, AStickRolledAlongItsRimPressesNothingElse) {
  constexpr HalfAxis UP{PadAxis::LEFT_Y, -1};
  Action straight("sails", 0.55, {HalfAxis{UP.axis, UP.direction, true}}), any("look", 0.55, {UP});
  int sails = 0, looks = 0;
  Pads pads;
  const auto push = [&](double x, double y) {
    for (const auto& [axis, value] : {std::pair(PadAxis::LEFT_X, x), {PadAxis::LEFT_Y, -y}}) {
      const InputEvent event = joined(pads, 0, axis, value);
      straight.handle(event), any.handle(event);
      sails += straight.pressed_by_event();
      looks += any.pressed_by_event();
    }
  };
  for (int degrees = 0; degrees <= 180; degrees += 10) push(std::cos(radians(degrees)), std::sin(radians(degrees)));
  EXPECT_EQ(std::pair(sails, looks), std::pair(0, 1)) << "it went out to the right";
  push(0.0, 0.1);
  push(0.1, 0.9);
  EXPECT_EQ(std::pair(sails, looks), std::pair(1, 2));
  push(0.9, 0.6);
  EXPECT_TRUE(straight.pressed()) << "held, however it is rolled from there";
}

}  // namespace
}  // namespace engine
