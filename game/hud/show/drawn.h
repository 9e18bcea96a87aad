// What the HUD's drawn readouts have in common.
//
// Each draws one record of values, `Shown`. Whoever owns the readout may hand it a record in every frame: only a change
// that can be seen costs anything. Readouts know nothing of ships or matches, and let the pointer through.
#pragma once

#include "engine/show/ui/control.h"
#include "game/ui_kits/show/kav_ui_kit.h"

namespace kav {

template <class Shown>
class Drawn : public engine::Control {
 public:
  explicit Drawn(std::string readout_name = {}) : Control(std::move(readout_name)) {
    pointer = engine::Pointer::IGNORE;
  }

  bool show(Shown now) {  // whether it looks different now
    if constexpr (requires { now.settle(); }) now.settle();
    if (now == _shown) return false;
    _shown = std::move(now);
    repaint();
    return true;
  }
  const Shown& shown() const { return _shown; }

 protected:
  Shown _shown;
};

// Values that move all the time are settled to steps that the eye can tell apart.
inline double settled(double value, double step) { return std::round(value / step) * step; }

// Angles of readouts: 0 points up, and they grow clockwise.
inline engine::Vec2 pointing(double angle) {
  return {static_cast<float>(std::sin(angle)), static_cast<float>(-std::cos(angle))};
}

// One line of text around a point, on a dark outline.
struct TextMark {
  int size = MIN_TEXT;
  engine::Color color = C_TEXT;
  Face face = Face::BODY;
  int outline = 4;
};
void draw_centered(engine::Canvas& canvas, const Kit& kit, const engine::Vec2& center, std::string_view text,
                   const TextMark& mark);
void draw_check(engine::Canvas& canvas, const engine::Vec2& center, const engine::Color& color, double width);

}  // namespace kav
