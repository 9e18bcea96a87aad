// Where the touch controls lie, and what room the screen leaves around them.
//
// Sizes are those of thumbs, so they are given in points: a phone held sideways is about 850 of them wide, whatever its
// pixels. Places are pixels of the canvas.
#pragma once

#include "engine/platform.h"
#include "game/controls/show/touch_settings.h"
#include "game/match/launch_options.h"
#include "game/ui_kits/show/screen_layout.h"

namespace kav {

// The buttons come first.
enum class TouchPart { FIRE, HARPOON, SPY, LOCK, CUT, SHIELD, REPAIR, PAUSE, LEVER, HELM };
inline constexpr std::size_t TOUCH_BUTTONS = index_of(TouchPart::LEVER), TOUCH_PARTS = engine::KINDS<TouchPart>;

struct TouchLayout {
  // Everything else makes room for this. Its `controls` are the parts in their order: where each may be pressed, of the
  // helm the track on which the wheel runs. Spyglass and lock give way to CUT, which lies over them.
  ScreenLayout screen;
  bool lefty = false;
  double size = 1.0;  // of the controls but PAUSE

  struct Button {
    engine::Vec2 center{0.0f};
    float radius = 0.0f;  // as it is drawn
    float reach = 0.0f;   // as a finger finds it
  };
  std::array<Button, TOUCH_BUTTONS> buttons;

  struct {
    float x = 0.0f;
    std::array<float, 5> notches{};  // their heights, from full sails down to astern
    engine::Rect column;             // in which a finger takes it
    engine::Vec2 handle{0.0f};       // how large
  } lever;

  struct {
    engine::Vec2 rest{0.0f};  // of the wheel
    float half = 0.0f;        // of its track
    float radius = 0.0f;
    engine::Rect zone;  // in which the wheel comes to a finger
  } helm;

  const engine::Rect& rect(TouchPart part) const { return screen.controls[index_of(part)]; }
};

// The screen of the handheld that the game runs on or is played as; any other is taken for one that has two window
// pixels to a point. It holds no controls yet. `stretch` is that of the Ui.
ScreenLayout touch_screen(const LaunchOptions& options, const engine::Platform& platform, const engine::Vec2& canvas,
                          double stretch);

TouchLayout lay_out_touch(const ScreenLayout& screen, const engine::Vec2& canvas, TouchSettings::Size size, bool lefty);

}  // namespace kav
