// Small controls and motions of the kit.
#pragma once

#include "engine/show/ui/containers.h"
#include "engine/show/ui/tween.h"
#include "game/ui_kits/show/kav_ui_kit.h"

namespace kav {

// A key as it looks on a keyboard, to be put into sentences.
class Keycap final : public engine::Panel {
 public:
  Keycap(const Kit& kit, std::string_view key, std::string cap_name = {});
  void set_key(std::string_view key) { _key.set_text(key); }
  const std::string& key() const { return _key.text(); }

 private:
  engine::Label& _key;
};

// 2.3 times as high as its words.
std::unique_ptr<engine::Button> make_button(const Kit& kit, std::string_view text, int text_size = SIZE_LARGE,
                                            double min_width = 360.0);

// Something has changed: it swells and springs back.
void bump(engine::Tweens& tweens, engine::Control& control, double to_scale = 1.08, double seconds = 0.3);
// For what a control draws itself: k runs from 0 to 1, and it is drawn anew all the while.
void run_pulse(engine::Tweens& tweens, engine::Control& control, double seconds, double& k);
// Something appears with a blow.
void punch(engine::Tweens& tweens, engine::Control& control, double from_scale = 1.6, double seconds = 0.35);

}  // namespace kav
