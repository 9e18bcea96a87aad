// Finds what a player couldn't read or hit, so that whole screens can be tested in every size of window.
#pragma once

#include "engine/show/ui/control.h"

namespace engine {

struct LeastSizes {  // canvas pixels
  double text = 0.0, tap = 0.0;
};

// What is wrong below a control, as it is laid out now, each as a sentence: texts and buttons that are too small or lie
// over each other, and what sticks out of its box or of this control. What is scrolled away doesn't count.
std::vector<std::string> layout_faults(const Control& root, const LeastSizes& least);

}  // namespace engine
