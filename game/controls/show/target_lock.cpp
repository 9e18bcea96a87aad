/*
 * Each frame eases the camera's rise by the distance and tells whether the lock may stay.
 */
#include "game/controls/show/target_lock.h"

#include "engine/show/ease.h"
#include "game/naval/viewpoint.h"

namespace kav {
namespace {

constexpr double REACH = 1.6;  // times the cannons' range
constexpr double FAR_S = 3.0;  // out of reach until it ends

constexpr double RISE_DEG = 12.0, RISE_RATE = 4.0;
constexpr double FULL_RISE_M = 60.0, NO_RISE_M = 100.0;

}  // namespace

void TargetLock::set(Ship* ship) {
  _ship = ship;
  _far_s = 0.0;
}

bool TargetLock::frame(const Ship& own, double distance, const Viewpoint& view, double dt) {
  // 1 up to 60 m, 0 from 100 m on: at 80 m it is 0.5, and the rise heads for 6 degrees.
  const double near = engine::clamp((NO_RISE_M - distance) / (NO_RISE_M - FULL_RISE_M), 0.0, 1.0);
  _rise_deg = engine::lerp(_rise_deg, RISE_DEG * near, engine::ease(RISE_RATE, dt));
  _far_s = distance > REACH * CANNON.range ? _far_s + dt : 0.0;
  // Having no ship passes, and is tested first because the rest dereferences it.
  return !_ship || (own.afloat() && _ship->can_act() && view.is_spotted(*_ship) && _far_s < FAR_S);
}

}  // namespace kav
