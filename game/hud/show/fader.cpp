#include "game/hud/show/fader.h"

namespace kav {
namespace {

constexpr double IN_S = 0.18, OUT_S = 0.25;
constexpr float DROP_PX = 12.0f;

}  // namespace

Fader::Fader(engine::Control& panel, Motion motion) : _panel(panel), _motion(motion) { apply(); }

void Fader::frame(double dt) {
  _alpha = engine::clamp(_alpha + (on ? dt / IN_S : -dt / OUT_S), 0.0, 1.0);
  apply();
}

void Fader::cut() {
  on = false;
  _alpha = 0.0;
  apply();
}

void Fader::apply() {
  const auto alpha = static_cast<float>(_alpha);
  _panel.set_visible(seen());
  _panel.modulate.a = alpha;
  if (_motion == Motion::DROP) _panel.shift.y = DROP_PX * (alpha - 1.0f);
}

}  // namespace kav
