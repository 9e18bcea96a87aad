#include "game/online/pose_history.h"

#include "engine/exact.h"
#include "game/net/net_config.h"
#include "game/rules/kav_config.h"

namespace kav {
namespace {

constexpr double REACH_S = 0.5;  // beyond extrap_max_ms: distant ships are told of only now and then

// After how many snapshots without news a ship lies still: its turn must have come even if it was one of the farthest,
// and four times if it was told of as often as before. One that is aground with its sails up has a speed all the same.
constexpr double still_after(double gap_steps) { return std::max(8.0, 2.0 * gap_steps); }
constexpr double FIRST_GAP_STEPS = 7.0;  // of one not told of twice yet

// Through both places, with the velocities that the ship had there.
engine::Vec2 curve(const SailingPose& a, const SailingPose& b, double t, double span_s) {
  const double t2 = t * t, t3 = t2 * t;
  const engine::Vec2 places = a.pos * static_cast<float>(2.0 * t3 - 3.0 * t2 + 1.0) +  //
                              b.pos * static_cast<float>(3.0 * t2 - 2.0 * t3);
  const engine::Vec2 ways = a.velocity() * static_cast<float>((t3 - 2.0 * t2 + t) * span_s) +
                            b.velocity() * static_cast<float>((t3 - t2) * span_s);
  return places + ways;
}

}  // namespace

engine::Vec2 SailingPose::velocity() const { return engine::exact::heading(yaw) * static_cast<float>(speed) + drift; }

SailingPose SailingPose::after(double seconds, double turn) const {
  SailingPose later = *this;
  later.yaw += 0.5 * turn * seconds;  // as it lies halfway, it makes good on the whole way
  later.pos += later.velocity() * static_cast<float>(seconds);
  later.yaw += 0.5 * turn * seconds;
  return later;
}

SailingPose blend(const SailingPose& a, const SailingPose& b, double share) {
  const auto part = static_cast<float>(share);
  return {.pos = a.pos + (b.pos - a.pos) * part,
          .yaw = a.yaw + engine::wrap_angle(b.yaw - a.yaw) * share,
          .speed = engine::lerp(a.speed, b.speed, share),
          .drift = a.drift + (b.drift - a.drift) * part};
}

void PoseHistory::add(int ship, double step, const SailingPose& pose) {
  auto& [samples, quiet] = _tracks[ship];
  quiet = 0;
  if (!samples.empty() && step <= samples.back().step) samples.clear();  // the server's time has started over
  if (samples.full()) samples.remove(0);
  samples.push_back({step, pose});
}

void PoseHistory::add_nothing(int ship, double step) {
  Track& track = _tracks[ship];
  if (track.samples.empty() || ++track.quiet <= still_after(track.last_gap())) return;
  const SailingPose& last = track.samples.back().pose;
  add(ship, step, {.pos = last.pos, .yaw = last.yaw});
}

double PoseHistory::Track::last_gap() const {
  return samples.size() < 2 ? FIRST_GAP_STEPS : samples.back().step - samples[samples.size() - 2].step;
}

double PoseHistory::Track::last_turn() const {
  if (samples.size() < 2) return 0.0;
  return engine::wrap_angle(samples.back().pose.yaw - samples[samples.size() - 2].pose.yaw) / (last_gap() * STEP);
}

std::optional<SailingPose> PoseHistory::pose_at(int ship, double step) const {
  const auto& samples = _tracks[ship].samples;
  if (samples.empty()) return std::nullopt;
  const Sample& newest = samples.back();
  if (step >= newest.step) {
    const double passed_s = (step - newest.step) * STEP;
    return newest.pose.after(std::min(passed_s, NET.extrap_max_ms / 1000.0 + REACH_S), _tracks[ship].last_turn());
  }
  for (std::size_t i = samples.size() - 1; i-- > 0;) {
    const Sample &a = samples[i], &b = samples[i + 1];
    if (step < a.step) continue;
    const double share = (step - a.step) / (b.step - a.step);
    SailingPose pose = blend(a.pose, b.pose, share);
    pose.pos = curve(a.pose, b.pose, share, (b.step - a.step) * STEP);
    return pose;
  }
  return samples[0].pose;
}

}  // namespace kav
