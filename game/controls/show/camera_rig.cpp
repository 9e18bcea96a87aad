#include "game/controls/show/camera_rig.h"

#include "game/rules/kav_config.h"

namespace kav {
namespace {

constexpr double FOCUS_M = 4.0;         // at size 1
constexpr double EXTRA_RISE = 0.45;     // masts grow faster than hulls: added to the height for each size above 1
constexpr double GROW_S = 1.6;          // after a level-up
constexpr double REST_PITCH_DEG = 4.5;  // downward, at size 1

double size_for(int ship_level) { return at_level(SHIP_LEVELS, ship_level).length / SHIP_LEVELS[1].length; }

}  // namespace

void CameraRig::snap(int ship_level) { _size = _from = _to = size_for(ship_level); }

void CameraRig::frame(int ship_level, double dt) {
  if (const double goal = size_for(ship_level); goal != _to) {
    _from = _size;
    _to = goal;
    _progress = 0.0;
  }
  _progress = std::min(_progress + dt / GROW_S, 1.0);
  _size = engine::lerp(_from, _to, engine::smoothstep(0.0, 1.0, _progress));
}

double CameraRig::focus_height() const { return FOCUS_M * _size; }
double CameraRig::slope() const { return CAMERA.up * (1.0 + EXTRA_RISE * (_size - 1.0)) / CAMERA.behind; }

double CameraRig::rest_pitch_deg() const {
  // From the ship to where the smallest one's view meets the sea.
  const double ahead = (FOCUS_M + CAMERA.up) / std::tan(engine::radians(REST_PITCH_DEG)) - CAMERA.behind;
  const double behind = CAMERA.behind * _size;
  return -engine::degrees(std::atan2(focus_height() + behind * slope(), behind + ahead));
}

}  // namespace kav
