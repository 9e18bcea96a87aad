#include "game/ui_kits/show/kit_controls.h"

namespace kav {

using engine::Curve, engine::Property;

static constexpr float LEAST_CAP_PX = 34.0f;

Keycap::Keycap(const Kit& kit, std::string_view key, std::string cap_name)
    : Panel(kit.glass(Glass::KEYCAP), std::move(cap_name)),
      _key(make<engine::Label>(key, kit.ink_text(MIN_TEXT), "Key")) {
  set_min_size(engine::Vec2(LEAST_CAP_PX));
  set_lie(engine::Lie::FILL, engine::Lie::CENTER);
  _key.set_align(engine::Align::CENTER);
}

std::unique_ptr<engine::Button> make_button(const Kit& kit, std::string_view text, int text_size, double min_width) {
  auto button = std::make_unique<engine::Button>(text);
  button->set_look(kit.button_look(text_size));
  button->set_min_size({min_width, 2.3 * text_size});
  button->focus_mode = engine::Focus::ALL;
  return button;
}

void bump(engine::Tweens& tweens, engine::Control& control, double to_scale, double seconds) {
  tweens.start(control).from(Property::SCALE, to_scale).to(Property::SCALE, 1.0, seconds, Curve::BACK_OUT);
}

void run_pulse(engine::Tweens& tweens, engine::Control& control, double seconds, double& k) {
  tweens.start(control).count("pulse", 0.0, 1.0, seconds, Curve::LINEAR, [&](double now) {
    k = now;
    control.repaint();
  });
}

void punch(engine::Tweens& tweens, engine::Control& control, double from_scale, double seconds) {
  bump(tweens, control, from_scale, seconds);
  tweens.start(control).from(Property::ALPHA, 0.0).to(Property::ALPHA, 1.0, 0.6 * seconds);
}

}  // namespace kav
