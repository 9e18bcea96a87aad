// What the HUD's drawn readouts have in common.
//
// Each draws one record of values, `Shown`. Whoever owns the readout may hand it a record in every frame: only a change
// that can be seen costs anything. Readouts know nothing of ships or matches.
#pragma once

#include "engine/show/ui/control.h"
#include "game/ui_kits/show/shapes.h"

namespace kav {

template <class Shown>
class Drawn : public engine::Control {
 public:
  explicit Drawn(const Kit& kit, std::string readout_name = {}) : Control(std::move(readout_name)), _kit(kit) {}

  bool show(Shown now) {  // whether it looks different now
    if constexpr (requires { now.settle(); }) now.settle();
    if (now == _shown) return false;
    _shown = std::move(now);
    repaint();
    return true;
  }
  const Shown& shown() const { return _shown; }

 protected:
  const Kit& _kit;
  Shown _shown;
};

// Values that move all the time are settled to steps that the eye can tell apart.
inline double settled(double value, double step) { return std::round(value / step) * step; }
// Of a share: only nothing becomes 0, and only all of it 1.
inline double settled_share(double share, double step) {
  if (share <= 0.0 || share >= 1.0) return engine::clamp(share, 0.0, 1.0);
  return engine::clamp(settled(share, step), step, 1.0 - step);
}

}  // namespace kav
