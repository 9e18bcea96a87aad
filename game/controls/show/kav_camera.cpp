#include "game/controls/show/kav_camera.h"

#include "engine/show/ease.h"
#include "game/controls/show/aim.h"
#include "game/naval/projectiles.h"
#include "game/naval/show/deck_crew.h"

namespace kav {

using engine::clamp;
using engine::degrees;
using engine::ease;
using engine::lerp;
using engine::radians;
using engine::Vec2;
using engine::Vec3;
using engine::wrap_angle;
using engine::exact::heading;
using engine::exact::yaw_of;

namespace {

// Rates are shares per second of the way that is left.
constexpr Range SENSITIVITY{0.1, 4.0};  // beyond, nobody could steer back to the settings
constexpr double MOUSE_DEG_PER_PX = 0.12;
constexpr double STICK_DEG_PER_S = 150.0;
constexpr double STICK_DOWN = 0.6;  // share of that up and down
constexpr double WHEEL_M = 6.0, ZOOM_KEY_MPS = 40.0;
constexpr Range PITCH_DEG{-26.0, -0.8};
constexpr double RECENTER_RATE = 2.2;

constexpr double FOLLOW_RATE = 7.0, TURN_RATE = 12.0;
constexpr double RISE_PER_LOOK = 0.55;  // who looks down also rises
constexpr Range RISE_DEG{6.0, 62.0};
constexpr double GLIDE_M = 600.0;    // to a new ship this near; any other is jumped to
constexpr double TELEPORT_M = 35.0;  // no ship sails so far in a frame

constexpr double TREES_M = 10.0;  // above the ground: an eye at this height sees over palms and jungle

constexpr double WRECK_S = 3.5;  // spent on a sunk ship before the next one is followed
constexpr double WRECK_DEG_PER_S = 9.0;
constexpr double WRECK_M = 70.0, WRECK_ZOOM_S = 4.0, WRECK_SLOPE = 0.55;

// The last ship afloat lies low in the picture, below much sky: there it is clear of banner and results.
constexpr Range TRIUMPH_DEG{25.0, 45.0};  // off its bow: from abeam the sails would be thin
constexpr double TRIUMPH_RATE = 1.6, TRIUMPH_PITCH_DEG = 12.0;
constexpr double TRIUMPH_LENGTHS = 1.85, TRIUMPH_SLOPE = 0.12;  // away, of its hull, and up

constexpr double BATTLE_S = 0.6;  // to zoom in on a deck battle, and out
constexpr double BATTLE_RECENTER_RATE = 0.5;
constexpr double SWAY = 0.05, SWAY_PER_S = 0.15;  // radians

constexpr double CANNON_SHAKE = 0.32, HARPOON_SHAKE = 0.18, HIT_SHAKE = 0.55, HOOK_SHAKE = 0.45;
constexpr double SHAKE_REACH_M = 140.0;
constexpr double LEAST_SHAKE = 0.02;

constexpr double LEVEL_VIEW = 0.002;  // a view that falls less doesn't meet the sea
constexpr float KEEL_SLACK = 0.001f;  // so that rounding doesn't turn a view along the keel to starboard

constexpr double LOCK_RATE = 4.0, LOCK_DEG_PER_S = 120.0;
constexpr double LOCK_HEIGHT_M = 2.0;  // looked at, above the sea
constexpr double LOCK_BREAK_DEG = 45.0;

constexpr Range SPYGLASS_PITCH_DEG{-12.0, 6.0};
constexpr double SPYGLASS_REST_DEG = -4.5;
constexpr double SPYGLASS_AHEAD_M = 3.0, SPYGLASS_HEIGHT_M = 9.0;         // beyond the hull, and above the sea
constexpr double SPYGLASS_FOLLOW_RATE = 30.0, SPYGLASS_TURN_RATE = 40.0;  // magnified, any lag would show
constexpr double SPYGLASS_CONE = 1.25;                                    // of half the field of view

// Part of the way to a place near a ship: around the ship, since across it the sails would be in the way.
Vec2 around(const Vec2& ship, const Vec2& from, const Vec2& to, double share) {
  const Vec2 off = from - ship, goal = to - ship;
  const double distance = glm::length(off), wanted = glm::length(goal);
  if (distance > 2.0 * wanted) return glm::mix(from, to, static_cast<float>(share));  // still on its way to the ship
  const double yaw = yaw_of(off), turn = wrap_angle(yaw_of(goal) - yaw);
  return ship + heading(yaw + turn * share) * static_cast<float>(lerp(distance, wanted, share));
}

double aim_range() { return 1.4 * CANNON.range; }

}  // namespace

Camera::Camera(engine::CameraView& view, const Sim& sim, const engine::Actions& actions, DrawnMatch drawn)
    : recenter_s(CAMERA.recenter_s),
      _view(view),
      _sim(sim),
      _actions(actions),
      _drawn(std::move(drawn)),
      _ship(sim.player()),
      _rig(_ship->level()),
      _zoom(CAMERA.behind),
      _battle_fov_deg(CAMERA.fov) {}

void Camera::listen(MatchEvents& events, Viewpoint& view) {
  view.focus_changed.connect<&Camera::on_focus_changed>(*this);
  events.collided.connect<&Camera::on_collided>(*this);
  events.projectile_spawned.connect<&Camera::on_shot>(*this);
  events.ship_hit.connect<&Camera::on_hit>(*this);
  events.harpooned.connect<&Camera::on_harpooned>(*this);
}

void Camera::frame(double dt) {
  if (dt <= 0.0) return;
  _time += dt;
  find_ship();
  if (controls_enabled) look_by_stick(dt);
  follow_lock(dt);
  recenter_slowly(dt);
  limit_look();
  _rig.frame(_ship->level(), dt);
  _spyglass.frame(dt);
  move_to(wanted_pose(dt), dt);
  _view.shift = _shake.frame(dt);
  _view.fov_deg = degrees(2.0 * std::atan(std::tan(radians(CAMERA.fov / 2.0)) / magnification()));
}

void Camera::find_ship() {
  if (_next && _wreck_s >= WRECK_S) set_target(*_next);
  const Vec2 last = _at.pos;
  _at = _drawn.pose(*_ship);
  if (engine::distance(last, _at.pos) > TELEPORT_M) jump();
}

void Camera::jump() {
  _placed = false;
  _rig.snap(_ship->level());
}

// --- whom it follows ----------------------------------------------------------------------------------

void Camera::set_target(Ship& ship) {
  const Vec2 last = _at.pos;
  _ship = &ship;
  _at = _drawn.pose(ship);
  if (engine::distance(last, _at.pos) > GLIDE_M) jump();
  _next = nullptr;
  _wreck_s = 0.0;
  _yaw_offset = 0.0;
}

void Camera::on_focus_changed(Ship& ship) {
  if (&ship == _ship) return;
  if (!_ship->afloat() && _wreck_s < WRECK_S) {
    _next = &ship;
  } else {
    set_target(ship);
  }
}

void Camera::on_collided(const Impact& impact) {
  if (&impact.ship == _ship) _shake.add(clamp(0.3 + 0.07 * (impact.speed - COLLISION.safe_speed), 0.3, 1.2));
}

void Camera::on_shot(const Shot& shot) {
  const bool ball = shot.projectile.kind == ProjectileKind::BALL;
  feel(shot.projectile.pos, ball ? CANNON_SHAKE : HARPOON_SHAKE);
}

void Camera::on_hit(const Hit& hit) { feel(hit.pos, HIT_SHAKE); }

void Camera::on_harpooned(const Harpooned& news) { feel(news.pos, HOOK_SHAKE); }

// The farther from the ship that is followed, the weaker.
void Camera::feel(const Vec3& pos, double strength) {
  const double away = engine::distance(engine::flat(pos), _sim.view.focus_pos());
  const double felt = strength * (1.0 - away / SHAKE_REACH_M);
  if (felt > LEAST_SHAKE) _shake.add(felt);
}

ShownFighter Camera::fighter(const Ship& ship, std::size_t person) const { return _drawn.fighter(ship, person); }

// --- looking around ---------------------------------------------------------------------------------------

void Camera::handle(const engine::InputEvent& event) {
  if (!controls_enabled || event.from_touch) return;  // the mouse that the system makes of a finger jumps
  if (event.kind == engine::InputEvent::Kind::MOUSE_MOTION && mouse_look) {
    look(event.motion.x * MOUSE_DEG_PER_PX, event.motion.y * MOUSE_DEG_PER_PX);
  } else if (event.kind == engine::InputEvent::Kind::WHEEL) {
    zoom_by(-event.motion.y * WHEEL_M);
  }
}

void Camera::look_by_stick(double dt) {
  const Vec2 stick = engine::stick(_actions[Action::LOOK_LEFT], _actions[Action::LOOK_RIGHT], _actions[Action::LOOK_UP],
                                   _actions[Action::LOOK_DOWN]);
  if (stick != Vec2(0.0f)) look(stick.x * STICK_DEG_PER_S * dt, stick.y * STICK_DEG_PER_S * STICK_DOWN * dt);
  if (_actions[Action::ZOOM_IN].pressed()) zoom_by(-ZOOM_KEY_MPS * dt);
  if (_actions[Action::ZOOM_OUT].pressed()) zoom_by(ZOOM_KEY_MPS * dt);
}

void Camera::look(double right_deg, double down_deg) {
  const double turn = clamp(sensitivity, SENSITIVITY[0], SENSITIVITY[1]) / _spyglass.zoom();
  _yaw_offset = wrap_angle(_yaw_offset - radians(right_deg) * turn);
  _pitch_offset_deg -= down_deg * turn * (invert_y ? -1.0 : 1.0);
  _idle_s = 0.0;
}

void Camera::limit_look() {
  const double rest = _spyglass.raised() ? SPYGLASS_REST_DEG : _rig.rest_pitch_deg();
  const Range& limits = _spyglass.raised() ? SPYGLASS_PITCH_DEG : PITCH_DEG;
  _pitch_offset_deg = clamp(_pitch_offset_deg, limits[0] - rest, limits[1] - rest);
}

void Camera::look_by(double right_deg, double down_deg) {
  look(right_deg, down_deg);
  if (_lock.ship() && std::abs(turn_to_lock()) > radians(LOCK_BREAK_DEG)) set_lock(nullptr);
}

void Camera::zoom_by(double metres) { _zoom = clamp(_zoom + metres, CAMERA.zoom_min, CAMERA.zoom_max); }

void Camera::recenter() { _yaw_offset = _pitch_offset_deg = 0.0; }

void Camera::recenter_slowly(double dt) {
  _idle_s = hold_recenter || look_active ? 0.0 : _idle_s + dt;
  if (_idle_s <= recenter_s || _spyglass.raised() || _lock.ship() || !_ship->afloat()) return;
  const double left = 1.0 - ease(RECENTER_RATE, dt);
  _yaw_offset *= left;
  _pitch_offset_deg *= left;
}

// --- where it stands ------------------------------------------------------------------------------------------

CameraPose Camera::wanted_pose(double dt) {
  const BattleSight* const battle = _drawn.battle(*_ship);
  const bool shown = battle != nullptr;
  _battle_blend = engine::move_toward(_battle_blend, shown ? 1.0 : 0.0, dt / BATTLE_S);
  if (shown) _yaw_offset *= 1.0 - ease(BATTLE_RECENTER_RATE, dt);
  if (shown) _battle_fov_deg = battle->fov_deg;
  const CameraPose pose = shown ? battle_pose(*battle) : ship_pose(dt);
  // To the other end of the ship a swing would lead through the sails.
  const bool opposite = std::abs(wrap_angle(pose.yaw - _pose.yaw)) > engine::PI / 2.0;
  if (std::exchange(_in_battle, shown) != shown && opposite) _placed = false;
  return pose;
}

CameraPose Camera::battle_pose(const BattleSight& sight) const {
  const Vec3 way = sight.point - sight.eye;
  const double yaw = yaw_of(engine::flat(way)) + SWAY * std::sin(SWAY_PER_S * _time);
  return looking_at(sight.point, yaw, glm::length(engine::flat(way)), -way.y);
}

CameraPose Camera::ship_pose(double dt) {
  // A cut, too: only the zoom takes the time that the spyglass needs to the eye.
  const bool has_won = _ship == _sim.referee.winner();
  const bool at_bow = _ship->afloat() && !has_won && _spyglass.raised_share() > 0.0;
  if (std::exchange(_at_bow, at_bow) != at_bow) _placed = false;
  if (has_won && _in_battle) _placed = false;  // out of the decks a way would lead through the sails
  if (has_won) return triumph_pose(dt);
  if (!_ship->afloat()) return wreck_pose(dt);
  return at_bow ? spyglass_pose() : chase_pose();
}

// Looks not at the ship, which stays low in the picture, but at the sea ahead of it.
CameraPose Camera::chase_pose() const {
  const double rise = degrees(std::atan(_rig.slope())) - RISE_PER_LOOK * _pitch_offset_deg + _lock.rise_deg();
  const double distance = _zoom * _rig.size();
  const double height = distance * std::tan(radians(clamp(rise, RISE_DEG[0], RISE_DEG[1])));
  CameraPose pose = over_trees(engine::on_sea(_at.pos, _rig.focus_height()), _at.yaw + _yaw_offset, distance, height);
  pose.pitch = radians(_rig.rest_pitch_deg() + _pitch_offset_deg);
  return pose;
}

// From beyond the hull on the side to which the player looks.
CameraPose Camera::spyglass_pose() const {
  const double yaw = _at.yaw + _yaw_offset;
  const double beyond = at_level(SHIP_LEVELS, _ship->level()).length / 2.0 + SPYGLASS_AHEAD_M;
  const Vec2 eye = _at.pos + heading(yaw) * static_cast<float>(beyond);
  return {engine::on_sea(eye, SPYGLASS_HEIGHT_M), yaw, radians(SPYGLASS_REST_DEG + _pitch_offset_deg)};
}

CameraPose Camera::wreck_pose(double dt) {
  _wreck_s += dt;
  const double distance = _rig.size() * lerp(_zoom, WRECK_M, std::min(_wreck_s / WRECK_ZOOM_S, 1.0));
  return over_trees(engine::on_sea(_at.pos, 2.0), _wanted_yaw + radians(WRECK_DEG_PER_S) * dt, distance,
                    WRECK_SLOPE * distance);
}

// From ahead, on the side on which the sun shines.
CameraPose Camera::triumph_pose(double dt) const {
  const double distance = TRIUMPH_LENGTHS * _ship->hull_length();
  const double turn = wrap_angle(triumph_bearing(distance) + engine::PI - _wanted_yaw);
  const double share = _in_battle ? 1.0 : ease(TRIUMPH_RATE, dt);  // a deck battle has taken its time already
  CameraPose pose = looking_at(engine::on_sea(_at.pos), _wanted_yaw + turn * share, distance, TRIUMPH_SLOPE * distance);
  pose.pitch = radians(TRIUMPH_PITCH_DEG);
  return pose;
}

// From the ship to the camera. Where land would be in the way, or whom it has just boarded, the nearest other one
// without, rather toward the bow.
double Camera::triumph_bearing(double distance) const {
  const double sun = wrap_angle(yaw_of(_drawn.sun) - _at.yaw), side = std::copysign(1.0, sun);
  const double off_bow = clamp(std::abs(sun), radians(TRIUMPH_DEG[0]), radians(TRIUMPH_DEG[1]));
  const auto is_hidden = [&](double bearing) {
    return std::ranges::any_of(_sim.ships(), [&](const Ship& other) {
      const bool sinks = !other.afloat() && _sim.match_time() - _sim.referee.stats(other).elim_time < SINK_S;
      const Vec2 off = other.pos2() - _at.pos;
      return sinks && glm::length(off) < distance && glm::dot(off, heading(bearing)) > 0.0f;
    });
  };
  const auto is_open = [&](double bearing) {
    return !is_hidden(bearing) && std::ranges::none_of(std::array{0.5, 0.75, 1.0, 1.25}, [&](double share) {
      return _drawn.ground_height(_at.pos + heading(bearing) * static_cast<float>(share * distance)) > 0.0;
    });
  };
  constexpr int WAYS = 12;
  for (int i = 0; i < WAYS; ++i) {
    const int aside = i % 2 == 0 ? i / 2 : -(i + 1) / 2;
    const double bearing = _at.yaw + side * (off_bow + aside * engine::TAU / WAYS);
    if (is_open(bearing)) return bearing;
  }
  return _at.yaw + side * off_bow;
}

// As looking_at(), but from higher up where an island lies in the way.
CameraPose Camera::over_trees(const Vec3& point, double yaw, double distance, double height) const {
  const Vec2 eye = engine::flat(point) - heading(yaw) * static_cast<float>(distance);
  return looking_at(point, yaw, distance, std::max(height, _drawn.ground_height(eye) + TREES_M - point.y));
}

void Camera::move_to(const CameraPose& wanted, double dt) {
  const double follow = _placed ? ease(_at_bow ? SPYGLASS_FOLLOW_RATE : FOLLOW_RATE, dt) : 1.0;
  const double turn = _placed ? ease(_at_bow ? SPYGLASS_TURN_RATE : TURN_RATE, dt) : 1.0;
  _placed = true;
  _wanted_yaw = wanted.yaw;

  _pose.pos = engine::on_sea(around(_at.pos, engine::flat(_pose.pos), engine::flat(wanted.pos), follow),
                             lerp(_pose.pos.y, wanted.pos.y, follow));
  _pose.yaw = wrap_angle(_pose.yaw + wrap_angle(wanted.yaw - _pose.yaw) * turn);
  _pose.pitch = lerp(_pose.pitch, wanted.pitch, turn);
  const double solid =
      std::max(_drawn.sea_height(_pose.pos.x, _pose.pos.z), _drawn.ground_height(engine::flat(_pose.pos)));
  _pose.pos.y = std::max(_pose.pos.y, static_cast<float>(solid + CAMERA.min_above_wave));
  _view.pos = _pose.pos;
  _view.forward = _pose.forward();
}

double Camera::magnification() const {
  const double battle = std::tan(radians(CAMERA.fov / 2.0)) / std::tan(radians(_battle_fov_deg / 2.0));
  return _spyglass.magnification() * lerp(1.0, battle, engine::smoothstep(0.0, 1.0, _battle_blend));
}

// --- aiming ---------------------------------------------------------------------------------------------------

Vec3 Camera::aim_point() const {
  const Vec2 ahead = engine::flat(_view.forward);
  const double fall = -_view.forward.y;
  const double distance =
      fall > LEVEL_VIEW ? std::min(_view.pos.y * glm::length(ahead) / fall, 3.0 * aim_range()) : aim_range();
  const Vec2 point = engine::flat(_view.pos) + engine::normalized(ahead) * static_cast<float>(distance);
  return engine::on_sea(point, _drawn.sea_height(point.x, point.y));
}

Side Camera::aim_side() const {
  return glm::dot(engine::flat(_view.forward), _ship->port_beam()) >= -KEEL_SLACK ? Side::PORT : Side::STARBOARD;
}

Ship* Camera::aim_target(double max_range) const {
  const double range = max_range > 0.0 ? max_range : _spyglass.raised() ? spy_range() : aim_range();
  const auto can_be_meant = [&](const Ship* ship) {
    return ship && ship->afloat() && engine::distance(ship->pos2(), _ship->pos2()) <= range;
  };
  if (can_be_meant(_lock.ship())) return _lock.ship();
  if (Ship* seen = ship_in_sight(_sim, *_ship, _view, engine::flat(aim_point()), range)) return seen;
  return _time < _assist_until && can_be_meant(_assist) ? _assist : nullptr;
}

void Camera::set_assist_target(Ship* ship, double seconds) {
  _assist = ship;
  _assist_until = _time + seconds;
}

// --- the lock ---------------------------------------------------------------------------------------------------

void Camera::set_lock(Ship* ship) {
  if (ship == _ship) ship = nullptr;
  if (ship == _lock.ship()) return;
  _lock.set(ship);
  lock_changed.emit(ship);
}

// From the followed ship.
Vec2 Camera::way_to_lock() const { return _drawn.pose(*_lock.ship()).pos - _at.pos; }

// From the view, in radians.
double Camera::turn_to_lock() const { return wrap_angle(yaw_of(way_to_lock()) - _at.yaw - _yaw_offset); }

void Camera::follow_lock(double dt) {
  const double distance = _lock.ship() ? glm::length(way_to_lock()) : engine::INF;
  if (!_lock.frame(*_ship, distance, _sim.view, dt)) set_lock(nullptr);
  if (_lock.ship() && !look_active && !_spyglass.raised()) look_at_lock(dt);
}

void Camera::look_at_lock(double dt) {
  const double share = ease(LOCK_RATE, dt), most = radians(LOCK_DEG_PER_S) * dt;
  _yaw_offset = wrap_angle(_yaw_offset + clamp(turn_to_lock() * share, -most, most));

  const double distance = engine::distance(engine::flat(_view.pos), _at.pos + way_to_lock());
  const double pitch = degrees(std::atan2(LOCK_HEIGHT_M - _view.pos.y, std::max(distance, 1.0)));
  const double wanted = clamp(pitch, PITCH_DEG[0], PITCH_DEG[1]) - _rig.rest_pitch_deg();
  _pitch_offset_deg = lerp(_pitch_offset_deg, wanted, share);
  _idle_s = 0.0;
}

// --- the spyglass -------------------------------------------------------------------------------------------------

double Camera::spy_range() const { return Rules::spot_range(_spyglass.level()); }

bool Camera::in_spyglass_view(const Vec3& pos) const {
  const Vec3 way = pos - _view.pos;
  const double distance = glm::length(way);
  if (!_spyglass.raised() || distance < 1.0 || distance > spy_range()) return false;
  return glm::dot(way, _view.forward) > distance * std::cos(radians(SPYGLASS_CONE * _view.fov_deg / 2.0));
}

}  // namespace kav
