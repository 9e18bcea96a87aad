#include "game/controls/show/camera_shake.h"

namespace kav {
namespace {

constexpr double STRONGEST = 1.5, FADE_PER_S = 2.2;
constexpr double PHASE_PER_S = 38.0;

}  // namespace

void CameraShake::add(double strength) { _strength = engine::clamp(strength, _strength, STRONGEST); }

engine::Vec2 CameraShake::frame(double dt) {
  _phase += PHASE_PER_S * dt;
  const double reach = _strength * _strength;
  _strength = std::max(_strength - FADE_PER_S * dt, 0.0);
  // Two rates without a common measure never repeat a path.
  return {0.5 * reach * std::sin(1.3 * _phase), 0.4 * reach * std::cos(1.7 * _phase)};
}

}  // namespace kav
