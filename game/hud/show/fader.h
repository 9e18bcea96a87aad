// A panel that comes and goes: it fades, and may drop into its place meanwhile.
#pragma once

#include "engine/show/ui/control.h"

namespace kav {

class Fader {
 public:
  enum class Motion { NONE, DROP };
  explicit Fader(engine::Control& panel, Motion motion = Motion::NONE);

  bool on = false;
  void frame(double dt);
  void cut();  // gone at once, for another panel in its place
  bool seen() const { return _alpha > 0.0; }

 private:
  void apply();

  engine::Control& _panel;
  const Motion _motion;
  double _alpha = 0.0;
};

}  // namespace kav
