// Small controls that several readouts are built from.
#pragma once

#include "game/ui_kits/show/kit_controls.h"
#include "game/ui_kits/show/screen_layout.h"

namespace kav {

// Lengths as ScreenLayout::place takes them. By touch, thumbs need the lower corners, so what stands there on a desktop
// moves up: the ship's strip beside the pause button, and all that belongs to it below that.
inline constexpr engine::Vec2 STRIP_BY_TOUCH{396.0f, 124.0f};
float hud_margin(const ScreenLayout& screen);          // from the corner readouts to the screen's edges
engine::Vec2 below_strip(const ScreenLayout& screen);  // by touch, from the upper left corner

inline constexpr int SIZE_NUMBER = 40, SIZE_HEAD = 28;  // of display texts

// Something of one size, in the middle of its room.
template <class T, class... Args>
T& add_sized(engine::Control& parent, const engine::Vec2& size, Args&&... args) {
  T& control = parent.make<T>(std::forward<Args>(args)...);
  control.set_min_size(size);
  control.set_lie(engine::Lie::CENTER, engine::Lie::CENTER);
  return control;
}

// A small word on the baseline of a large number beside it.
engine::Label& add_caption(engine::Control& row, const Kit& kit, std::string_view text);
engine::Control& add_divider(engine::Control& row);
// Over a panel's own rim, in white: to be tinted while it flashes.
engine::Control& add_rim(engine::Control& panel, const Kit& kit, Glass glass);
// Over a readout, or around what it shows: leads somewhere when it is tapped. Buttons in it stay what they are.
class TapArea final : public engine::Panel {
 public:
  explicit TapArea(std::string area_name) : Panel(engine::Sides{}, std::move(area_name)) {
    pointer = engine::Pointer::STOP;
  }
  engine::Signal<> tapped;
  engine::Rect grip() const override { return {engine::Vec2(0.0f), size()}; }

 private:
  bool input(const engine::InputEvent& event) override;
};
// For the few things that can be clicked during a match.
std::unique_ptr<engine::Button> make_glass_button(const Kit& kit, std::string_view words, bool primary,
                                                  std::string name);
// How high they are at least, in a panel of this scale: where they are all that there is to press, as a thumb needs it.
float glass_button_height(const ScreenLayout& screen, float scale);
engine::Label& add_centered(engine::Control& parent, std::string_view text, engine::TextStyleRef style);

// How a supply looks in the bar that it fills.
engine::Color bar_color(Bar bar);

std::string_view weapon_icon(Weapon weapon);

// A wave between 0 and 1.
double wave(double seconds, double per_second);

double share(double part, double whole);  // 0 to 1

}  // namespace kav
