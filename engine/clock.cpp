/*
 * Reads the machine's steady clock for spans and its wall clock for dates, and moves the hand-set
 * one.
 */
#include "engine/clock.h"

#include <chrono>

#include "engine/maths.h"

namespace engine {

std::int64_t SystemClock::micros() const {
  return std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now().time_since_epoch())
      .count();
}

double SystemClock::unix_seconds() const {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

void ManualClock::advance(double seconds) {
  // Rounded, since a product just below a whole number would otherwise lose a microsecond.
  _micros += static_cast<std::int64_t>(round_half_away(seconds * 1e6));
  _unix_seconds += seconds;
}

}  // namespace engine
