// Turns the time of frames into a match's fixed steps.
#pragma once

#include "game/rules/kav_config.h"

namespace kav {

class StepClock {
 public:
  // How many steps are due after `seconds` more. After a long stall the match falls behind rather than running
  // ahead of the player for many frames.
  int advance(double seconds) {
    _left += seconds;
    int steps = 0;
    for (; _left >= STEP && steps < MAX_STEPS_PER_FRAME; ++steps) _left -= STEP;
    if (steps == MAX_STEPS_PER_FRAME) _left = std::min(_left, STEP);
    return steps;
  }

  double since_step() const { return _left; }  // s, for drawing between two steps

 private:
  double _left = 0.0;
};

}  // namespace kav
