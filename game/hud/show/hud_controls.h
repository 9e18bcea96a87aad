// Small controls that several readouts are built from, and the names of keys.
#pragma once

#include "game/controls/show/player_actions.h"
#include "game/ui_kits/show/kit_controls.h"

namespace kav {

inline constexpr float HUD_MARGIN = 24.0f;              // px, from the corner readouts to the screen's edges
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
// For the few things that can be clicked during a match.
std::unique_ptr<engine::Button> make_glass_button(const Kit& kit, std::string_view words, bool primary,
                                                  std::string name);
engine::Label& add_centered(engine::Control& parent, std::string_view text, engine::TextStyleRef style);

// How a supply looks in the bar that it fills.
engine::Color bar_color(Bar bar);

std::string_view weapon_icon(Weapon weapon);

// A wave between 0 and 1.
double wave(double seconds, double per_second);

std::string short_number(double number);  // "2", "2.5"

// What the player presses for an action, as a keycap shows it.
std::string_view key_name(Action action, bool gamepad);

}  // namespace kav
