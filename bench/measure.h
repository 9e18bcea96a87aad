// What the benchmarks measure with.
#pragma once

#include <algorithm>
#include <ctime>
#include <limits>

#include "engine/clock.h"

// Milliseconds for one call. The shortest of all rounds counts, since a disturbance only ever makes one longer.
template <class Function>
double time_of(int rounds, const Function& function) {
  const engine::SystemClock clock;
  std::int64_t shortest = std::numeric_limits<std::int64_t>::max();
  for (int round = 0; round < rounds; ++round) {
    const std::int64_t start = clock.micros();
    function();
    shortest = std::min(shortest, clock.micros() - start);
  }
  return static_cast<double>(shortest) / 1000.0;
}

inline double clock_ms(clockid_t which) {
  timespec time{};
  clock_gettime(which, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}
// What this thread alone has worked, and all of the program's together.
inline double processor_ms() { return clock_ms(CLOCK_THREAD_CPUTIME_ID); }
inline double all_cores_ms() { return clock_ms(CLOCK_PROCESS_CPUTIME_ID); }
