/*
 * Checks where the touch controls land on screens of several shapes, and that a finger can tell
 * them apart. A Device turns launch options and what the platform reports into a window, then into
 * a canvas and a ScreenLayout, from which lay_out_touch places the buttons. Exact positions are
 * tested on a few screens; the loop over devices, sizes and hands tests rules instead, such as
 * staying inside the canvas and keeping a distance.
 */
#include "game/controls/show/touch_layout.h"

#include <gtest/gtest.h>

#include "tests/engine/test_platform.h"

namespace kav {
namespace {

using engine::Rect, engine::Vec2;
using Kind = ScreenLayout::Kind;
using Size = TouchSettings::Size;

struct Device {
  LaunchOptions options;
  engine::TestPlatform platform;
  Vec2 canvas{1920.0f, 1080.0f};

  explicit Device(const std::string& name = {}, std::optional<std::array<double, 4>> safe = {}) {
    if (!name.empty()) options.touch = name;
    options.safe = safe;
  }
  // Also sets canvas, so a test that compares a layout with the canvas has to call this or
  // lay_out() first. The smaller ratio becomes the stretch, which keeps the canvas from falling
  // below 1920 by 1080: a window of 1334 by 750 gives 0.6944 and a canvas of about 1921 by 1080.
  ScreenLayout screen() {
    const auto [width, height] = window_size(options);
    const float stretch = std::min(static_cast<float>(width) / 1920.0f, static_cast<float>(height) / 1080.0f);
    canvas = Vec2(width, height) / stretch;
    return touch_screen(options, platform, canvas, stretch);
  }
  TouchLayout lay_out(Size size = Size::MEDIUM, bool lefty = false) {
    const ScreenLayout found = screen();
    return lay_out_touch(found, canvas, size, lefty);
  }
};

Vec2 center(const TouchLayout& layout, TouchPart part) { return layout.buttons[static_cast<std::size_t>(part)].center; }
// Shared edges count as inside, but an inner rectangle without area fails, so a control squeezed
// to nothing does not pass.
bool holds(const Rect& outer, const Rect& inner) {
  const Vec2 end = outer.end() - inner.end();
  return inner.has_area() && inner.pos.x >= outer.pos.x && inner.pos.y >= outer.pos.y && end.x >= 0.0f && end.y >= 0.0f;
}
#define EXPECT_AT(point, x_px, y_px)   \
  EXPECT_NEAR((point).x, x_px, 0.01f); \
  EXPECT_NEAR((point).y, y_px, 0.01f)

TEST(TouchLayout, ThumbsFindTheControlsInTheCorners) {
  Device desktop;
  const ScreenLayout screen = desktop.screen();
  EXPECT_EQ(screen.kind, Kind::PHONE);
  EXPECT_NEAR(screen.point, 2.4, 1e-6);
  EXPECT_NEAR(screen.scale, 1.15, 1e-6);
  const TouchLayout layout = desktop.lay_out();
  // At 2.4 canvas units to a point, 1920 - 1675.2 = 244.8 units are 102 points from the right
  // edge. With LARGE it is 266.88 units, or 111.2 points.
  EXPECT_AT(center(layout, TouchPart::FIRE), 1675.2f, 919.2f);
  EXPECT_AT(center(layout, TouchPart::HARPOON), 1478.4f, 919.2f);
  EXPECT_AT(center(layout, TouchPart::SPY), 1560.0f, 772.8f);
  EXPECT_AT(center(layout, TouchPart::LOCK), 1725.6f, 739.2f);
  EXPECT_AT(center(layout, TouchPart::CUT), 1620.0f, 698.4f);
  EXPECT_AT(center(desktop.lay_out(Size::LARGE), TouchPart::FIRE), 1653.12f, 895.68f);

  const TouchLayout ipad = Device("ipad").lay_out();
  EXPECT_EQ(ipad.screen.kind, Kind::TABLET);
  EXPECT_AT(center(ipad, TouchPart::FIRE), 1770.31f, 1119.46f);
}

TEST(TouchLayout, TheScreenIsThatOfTheHandheld) {
  Device device;
  // Here 2.5 pixels make 3 canvas units, a factor of 1.2, so the 125 hidden pixels become 150
  // units.
  device.platform.screen = {.pixels_per_point = 2.5, .hidden = {0.0, 0.0, 125.0, 0.0}};
  const ScreenLayout own = device.screen();
  EXPECT_NEAR(own.point, 3.0, 1e-6);
  EXPECT_NEAR(own.covered.left, 150.0f, 0.01f) << "as much as on the other side";
  EXPECT_NEAR(own.covered.bottom, 48.0f, 0.01f) << "a swipe from there is the system's";
  // A density of zero counts as unknown and gives the same 2.4 as the desktop in the test above.
  device.platform.screen->pixels_per_point = 0.0;
  EXPECT_NEAR(device.screen().point, 2.4, 1e-6);

  const ScreenLayout named = Device("iphone", std::array{10.0, 20.0, 0.0, 30.0}).screen();
  EXPECT_NEAR(named.covered.top / named.point, 20.0, 0.01) << "the player knows better";
}

// Whatever the screen and the player's hand: each control can be found by itself, and lies where a finger reaches it.
TEST(TouchLayout, NoControlCoversAnother) {
  for (const std::string name : {"", "iphone", "android", "ipad", "pixel9"}) {
    for (const Size size : {Size::SMALL, Size::MEDIUM, Size::LARGE}) {
      for (const bool lefty : {false, true}) {
        SCOPED_TRACE(fmt::format("{} size {} lefty {}", name, static_cast<int>(size), lefty));
        Device device(name);
        const TouchLayout layout = device.lay_out(size, lefty);
        const Rect canvas{Vec2(0.0f), device.canvas};
        for (std::size_t i = 0; i < TOUCH_BUTTONS; ++i) {
          const TouchLayout::Button& button = layout.buttons[i];
          EXPECT_TRUE(holds(canvas, layout.screen.controls[i])) << i;
          // Reach is a radius, so twice its length must come to 44 points, less a hundredth for
          // rounding. At 2.4 units to a point that is a reach of about 52.8.
          EXPECT_GE(2.0 * button.reach / layout.screen.point, 43.99);
          for (const TouchPart wide : {TouchPart::LEVER, TouchPart::HELM}) {
            EXPECT_FALSE(layout.rect(wide).overlaps(layout.screen.controls[i])) << i;
          }
          // Lower indices alone are enough to meet each pair once. The buttons are compared as
          // circles: their centres may be no closer than the sum of both radii.
          for (std::size_t other = 0; other < i; ++other) {
            const auto cut = static_cast<std::size_t>(TouchPart::CUT);
            if (i == cut || (other == cut && i < TOUCH_BUTTONS)) continue;  // it takes the place of others
            EXPECT_GE(engine::distance(button.center, layout.buttons[other].center),
                      button.radius + layout.buttons[other].radius)
                << i << " and " << other;
          }
        }
        EXPECT_FALSE(layout.rect(TouchPart::LEVER).overlaps(layout.rect(TouchPart::HELM)));
        EXPECT_FALSE(layout.helm.zone.overlaps(layout.rect(TouchPart::HARPOON)));
        const bool on_right = layout.lever.x > device.canvas.x / 2.0f;
        EXPECT_EQ(on_right, lefty);
      }
    }
  }
}

TEST(TouchLayout, AScreenThatHidesMoreThanItHasKeepsRoomForAll) {
  // Three sides hide far more than the canvas has, and the fourth is negative.
  Device device("iphone", std::array{5000.0, 5000.0, -20.0, 5000.0});
  const TouchLayout layout = device.lay_out();
  const Rect canvas{Vec2(0.0f), device.canvas};
  for (const Rect& control : layout.screen.controls) EXPECT_TRUE(holds(canvas, control));
}

}  // namespace
}  // namespace kav
