#include "game/controls/show/touch_sailing.h"

namespace kav {
namespace {

using engine::clamp, engine::Vec2;

constexpr double PAST_MIDDLE_PT = 4.0;  // between two notches, or a finger that trembles there would switch
constexpr double ASTERN_PT = 20.0;      // below STOP
constexpr double STUCK_MPS = 0.5;

constexpr double FULL_RUDDER_PT = 60.0, STILL_PT = 6.0;
constexpr double RUDDER_CURVE = 1.3;  // fine near the middle
constexpr double HOME_S = 0.15;
constexpr float WHEEL_Y_PT = 24.0f, WHEEL_X_PT = 22.0f;  // beside the wheel and beyond its track that still means it
constexpr float TRACK_GROWS = 0.2f;                      // times the wheel's radius, as far as a finger finds it

}  // namespace

// --- SailsLever ---------------------------------------------------------------------------------------------

void SailsLever::take(float y) {
  _held = true;
  _stage = _ship.throttle;
  _from_stop = _stage == 0 && std::abs(y - notch(0)) < (notch(0) - notch(1)) / 2.0f;
  _told = false;
  _pulled_s = 0.0;
}

int SailsLever::nearest(float y) const {
  int best = SPEEDS.max_throttle;
  for (int stage = best; stage >= SPEEDS.min_throttle; --stage) {
    if (std::abs(y - notch(stage)) < std::abs(y - notch(best))) best = stage;
  }
  return best;
}

int SailsLever::most() const { return _ship.cutting ? SPEEDS.cut_throttle_cap : SPEEDS.max_throttle; }

void SailsLever::set(int stage, Buzz buzz) {
  _stage = stage;
  _input.sail_target = stage;
  _haptics.play(buzz);
}

void SailsLever::drag(float y) {
  _dragged = true;
  _finger_y = y;
  const float highest = notch(most());
  if (y < highest && _ship.cutting && !std::exchange(_told, true)) refuse();
  _handle_y = clamp(y, highest, notch(std::min(_stage, 0)));
  const int next = nearest(_handle_y);
  const float past_middle = std::abs(_handle_y - (notch(next) + notch(_stage)) / 2.0f);
  if (next == _stage || (std::abs(next - _stage) == 1 && past_middle <= PAST_MIDDLE_PT * _layout.screen.point)) return;
  set(next, Buzz::SAIL);
}

void SailsLever::refuse() {
  _refused_s = 0.0;
  _haptics.play(Buzz::REFUSED);
}

void SailsLever::frame(double dt) {
  _refused_s += dt;
  const bool pulls = _dragged && _stage == 0 && _finger_y - notch(0) >= ASTERN_PT * _layout.screen.point;
  _pulled_s = pulls ? _pulled_s + dt : 0.0;
  if (!pulls || (!_from_stop && _pulled_s < SPEEDS.reverse_hold_s)) return;
  set(SPEEDS.min_throttle, Buzz::ASTERN);
  drag(_finger_y);
}

void SailsLever::tap(float y) {
  int stage = nearest(y);
  const bool sails = _ship.throttle > 0 && std::abs(_ship.speed) >= STUCK_MPS;
  if (stage < 0 && sails) stage = 0;
  if (stage > most()) {
    refuse();
    stage = most();
  }
  set(stage, stage < 0 ? Buzz::ASTERN : Buzz::TAP);
}

void SailsLever::set_full() {
  if (_ship.cutting) _input.say("Stop cutting to sail away");
  tap(notch(SPEEDS.max_throttle));
}

// --- HelmWheel ----------------------------------------------------------------------------------------------

void HelmWheel::place() {
  if (!_held) _center = _layout.helm.rest;
}

bool HelmWheel::is_on_wheel(const Vec2& at) const {
  const auto point = static_cast<float>(_layout.screen.point);
  const Vec2 off = glm::abs(at - _layout.helm.rest);
  return off.y <= std::max(WHEEL_Y_PT * point, _layout.helm.radius) && off.x <= _layout.helm.half + WHEEL_X_PT * point;
}

bool HelmWheel::takes(const Vec2& at, bool fixed) const {
  const engine::Rect track = _layout.rect(TouchPart::HELM).grown(TRACK_GROWS * _layout.helm.radius);
  return fixed ? track.contains(at) : _layout.helm.zone.contains(at);
}

void HelmWheel::take(const Vec2& at, bool fixed) {
  take_from(_layout.helm.rest.x);
  if (!fixed && !is_on_wheel(at)) {
    const float radius = _layout.helm.radius, zone_end = _layout.helm.zone.end().y;
    _center = {at.x, std::min(at.y, zone_end - radius)};
    _from_x = at.x;
  }
  turn(at.x);
}

void HelmWheel::take_from(float x) {
  _held = true;
  _center = _layout.helm.rest;
  _home = 1.0;
  _from_x = x;
}

void HelmWheel::turn(float x) {
  const double points = (x - _from_x) / _layout.screen.point, share = clamp(points / FULL_RUDDER_PT, -1.0, 1.0);
  _knob = static_cast<float>(share) * _layout.helm.half;
  set_rudder(std::abs(points) < STILL_PT ? 0.0 : std::copysign(std::pow(std::abs(share), RUDDER_CURVE), share));
}

void HelmWheel::let_go() {
  if (!std::exchange(_held, false)) return;
  _center.x += std::exchange(_knob, 0.0f);
  _left_at = _center;
  _home = 0.0;
  set_rudder(0.0);
}

void HelmWheel::frame(double dt) {
  if (_held || _home >= 1.0) return;
  _home = std::min(_home + dt / HOME_S, 1.0);
  _center = glm::mix(_left_at, _layout.helm.rest, static_cast<float>(engine::smoothstep(0.0, 1.0, _home)));
}

// Keys and sticks that are pushed stay as they are.
void HelmWheel::set_rudder(double rudder) {
  _rudder = rudder;
  _actions[Action::RUDDER_LEFT].press(std::max(-rudder, 0.0));
  _actions[Action::RUDDER_RIGHT].press(std::max(rudder, 0.0));
}

}  // namespace kav
