#include "game/online/timeline.h"

#include "engine/maths.h"
#include "game/net/net_config.h"

namespace kav {
namespace {

constexpr double STEP_MS = 1000.0 / 30.0;
constexpr double EASE = 0.1;  // of what a snapshot tells anew
constexpr double JITTER_EASE = 0.05;
constexpr double JUMP_STEPS = 15.0;  // too far off to be caught up with unseen
constexpr double LONGEST_TRIP_MS = 5000.0;
constexpr int LONGEST_GAP_STEPS = 30;  // after more the link was down, which says nothing about its evenness

void ease(double& value, double to, double share) { value += (to - value) * share; }

}  // namespace

void Timeline::heard(std::uint32_t step, double round_trip_ms, std::int64_t now_ms) {
  measure_gap(step, now_ms);
  _delay_ms = engine::clamp(2.0 * _spacing_ms + 4.0 * _jitter_ms, NET.interp_min_ms, NET.interp_max_ms);
  if (round_trip_ms > 0.0 && round_trip_ms < LONGEST_TRIP_MS) {
    ease(_round_trip_ms, round_trip_ms, _round_trip_ms > 0.0 ? EASE : 1.0);
  }
  const double now = step + steps(_round_trip_ms / 2.0);
  const bool jumps = !is_known() || std::abs(now - _server_step) > JUMP_STEPS;
  ease(_server_step, now, jumps ? 1.0 : EASE);
}

void Timeline::measure_gap(std::uint32_t step, std::int64_t now_ms) {
  const std::int64_t last_ms = std::exchange(_last_ms, now_ms);
  const std::uint32_t gap = step - std::exchange(_last_step, step);
  if (last_ms < 0 || gap < 1 || gap > LONGEST_GAP_STEPS) return;
  const double expected_ms = gap * STEP_MS;
  ease(_spacing_ms, expected_ms, EASE);
  ease(_jitter_ms, std::abs(static_cast<double>(now_ms - last_ms) - expected_ms), JITTER_EASE);
}

void Timeline::advance() {
  if (is_known()) _server_step += 1.0;
}

// The server's match has run its first step at start_step.
double Timeline::steps_played() const {
  if (_start_step < 0 || !is_known()) return 0.0;
  return std::max(0.0, render_step() - _start_step + 1.0);
}

}  // namespace kav
