#pragma once

#include <cmath>

namespace engine {

// The share of the way to a goal that is covered in a time, at a rate per second.
inline double ease(double rate, double dt) { return 1.0 - std::exp(-rate * dt); }

}  // namespace engine
