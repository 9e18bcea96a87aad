#include "game/appearance/show/growth.h"

#include "engine/maths.h"

namespace kav {

bool Growth::frame(double dt) {
  if (!_kind) return false;
  _t += dt;
  if (_t >= _kind->rise_s + _kind->settle_s) _kind = nullptr;
  return true;
}

double Growth::size() const {
  if (!_kind) return 1.0;
  if (_t >= _kind->rise_s) {
    const double settled = (_t - _kind->rise_s) / _kind->settle_s;
    return engine::lerp(_kind->most, 1.0, 0.5 - 0.5 * std::cos(engine::PI * settled));
  }
  constexpr double OVERSHOOT = 1.70158;  // a tenth of the way
  const double left = _t / _kind->rise_s - 1.0;
  return engine::lerp(_kind->from, _kind->most, 1.0 + left * left * ((OVERSHOOT + 1.0) * left + OVERSHOOT));
}

}  // namespace kav
