/*
 * Eases the picture's magnification in and out, while the zoom for steering switches at once.
 */
#include "game/controls/show/spyglass.h"

#include "game/rules/kav_config.h"

namespace kav {
namespace {

constexpr double RAISE_S = 0.18;

}  // namespace

void Spyglass::set(int level) {
  _raised = level > 0;
  // Lowering keeps the last level, so the picture shrinks from its zoom: halfway down from 4 it
  // shows 2.5.
  if (_raised) _level = level;
}

void Spyglass::frame(double dt) { _way = engine::move_toward(_way, _raised ? 1.0 : 0.0, dt / RAISE_S); }

double Spyglass::full_zoom() const { return at_level(SPOT.zoom, _level); }
double Spyglass::raised_share() const { return engine::smoothstep(0.0, 1.0, _way); }
double Spyglass::magnification() const { return engine::lerp(1.0, full_zoom(), raised_share()); }

}  // namespace kav
