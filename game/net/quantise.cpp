#include "game/net/quantise.h"

namespace kav::wire {

namespace {

constexpr int RUD_STEPS = 15;  // to each side

}  // namespace

std::uint8_t q_helm(const Helm& helm) {
  const int throttle = engine::clamp(helm.throttle, -1, 3) + 1;
  const int rudder = engine::nearest<int>(helm.rudder * RUD_STEPS, -RUD_STEPS, RUD_STEPS) + RUD_STEPS;
  return static_cast<std::uint8_t>(throttle << 5 | rudder);
}

Helm dq_helm(std::uint8_t q) {
  return {engine::clamp((q >> 5) - 1, -1, 3),
          engine::clamp(static_cast<double>((q & 31) - RUD_STEPS) / RUD_STEPS, -1.0, 1.0)};
}

}  // namespace kav::wire
