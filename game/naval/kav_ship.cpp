/*
 * Sails one ship and tells where its parts are. A tick takes over the level, then changes speed,
 * yaw and velocity in that order, each step using what the one before it wrote. The level decides
 * the hull figures and speeds that apply_level() caches, and which mounts are looked up in the
 * shared models. Yaw and heading are two forms of one direction, so set_yaw() writes both.
 */
#include "game/naval/kav_ship.h"

#include "engine/exact.h"
#include "game/rules/kav_rules.h"

namespace kav {
namespace {

constexpr double GRIP = 2.6;                  // per second: how fast the velocity follows the heading
constexpr double STOPPED_TURN_FACTOR = 0.45;  // share of the turn rate that is left without way on the ship

// An index past the end gives a mount at the ship's origin without yaw; a negative one isn't
// allowed.
Mount mount_of(const std::vector<Mount>& mounts, int index) {
  return index < static_cast<int>(mounts.size()) ? mounts[static_cast<std::size_t>(index)] : Mount{};
}

}  // namespace

Ship::Ship(ShipState record, const Models& models) : state(std::move(record)), _models(&models) { apply_level(); }

// Works the hull figures out once per level. With a waterline of 30, a beam of 8 and a keel centre
// at −1, the step is 10, the radius 4 and the reach 1 + 10 + 4 = 15.
void Ship::apply_level() {
  const int level = clamp_level(state.level);
  if (level == _level) return;
  _level = level;
  _hull = &_models->hull_info(level);
  _radius = _hull->beam / 2.0;
  _keel_step = _hull->waterline_length / 3.0;
  _reach = std::abs(_hull->keel_center_z) + _keel_step + _radius;
  for (std::size_t i = 0; i < _stage_speeds.size(); ++i) {
    _stage_speeds[i] = Rules::stage_speed(level, SPEEDS.min_throttle + static_cast<int>(i));
  }
}

void Ship::refresh() {
  apply_level();
  ++_refreshes;
}

int Ship::effective_throttle() const {
  // The clamp also keeps the stage a valid index into _stage_speeds.
  const int stage = engine::clamp(throttle, SPEEDS.min_throttle, SPEEDS.max_throttle);
  return cutting ? std::min(stage, SPEEDS.cut_throttle_cap) : stage;
}

double Ship::off_bow(const engine::Vec2& point) const {
  return std::abs(engine::exact::signed_angle(_heading, point - _pos));
}

void Ship::hold_floor() {
  // With a floor of 0.25 and a full hull of 400, a hull of 60 rises to 100. Even a floor of 0
  // leaves 1 point.
  if (guard.floor >= 0.0) state.hull_hp = std::max({state.hull_hp, guard.floor * state.hull_max, 1.0});
}

void Ship::tick(double dt) {
  apply_level();
  if (!state.alive || locked) {
    speed = 0.0;
    _velocity = engine::Vec2(0.0f);
    return;
  }
  change_speed(dt);
  turn(dt);
  drift(dt);
}

void Ship::change_speed(double dt) {
  const double target = _stage_speeds[static_cast<std::size_t>(effective_throttle() - SPEEDS.min_throttle)];
  // Gaining speed from rest or in the same direction uses accel; slowing or reversing uses decel,
  // so from −3 toward 5 the ship brakes first.
  const bool gains_way = target > speed ? speed >= 0.0 : speed <= 0.0;
  speed = engine::move_toward(speed, target, (gains_way ? SPEEDS.accel : SPEEDS.decel) * dt);
}

void Ship::turn(double dt) {
  // NaN would pass through the clamp below and spoil the yaw for good.
  if (rudder == 0.0 || !std::isfinite(rudder)) return;
  const double way = engine::clamp(std::abs(speed) / SPEEDS.slow, 0.0, 1.0);
  // At rest 0.45 of the rate is left, at half of SPEEDS.slow 0.45 + 0.55 × 0.5 = 0.725.
  const double rate = Rules::turn_rate(_level, speed) * engine::lerp(STOPPED_TURN_FACTOR, 1.0, way);
  set_yaw(_yaw - engine::radians(rate) * engine::clamp(rudder, -1.0, 1.0) * dt);
}

// The velocity swings after the heading, so that a ship slides outward in a hard turn.
void Ship::drift(double dt) {
  if (dt != _grip_dt) {
    _grip_dt = dt;
    // Two half steps close as much of the gap as one whole step; 0.05 s closes about 12% of it.
    _grip = static_cast<float>(1.0 - engine::exact::exp(-GRIP * dt));
  }
  _velocity += (_heading * static_cast<float>(speed) - _velocity) * _grip;
  // Left alone, a stopped ship's velocity would shrink for ever, into numbers that processors are slow with.
  if (speed == 0.0 && engine::length_squared(_velocity) < 1e-10) _velocity = engine::Vec2(0.0f);
  _pos += _velocity * static_cast<float>(dt);
}

void Ship::collision_bump(double factor) {
  const double kept = engine::clamp(factor, 0.0, 1.0);
  speed *= kept;
  _velocity *= static_cast<float>(kept);
}

void Ship::teleport(const engine::Vec2& pos, double yaw) {
  _pos = pos;
  set_yaw(yaw);
  speed = 0.0;
  _velocity = engine::Vec2(0.0f);
}

void Ship::apply_net_pose(const engine::Vec2& pos, double yaw, double way, const engine::Vec2& drift) {
  _pos = pos;
  set_yaw(yaw);
  speed = way;
  // Needs the heading that set_yaw() has just renewed.
  _velocity = _heading * static_cast<float>(way) + drift;
}

void Ship::set_yaw(double yaw) {
  _yaw = engine::wrap_angle(yaw);
  _heading = engine::exact::heading(_yaw);
}

std::array<engine::Vec2, 3> Ship::keel_circles() const {
  const engine::Vec2 middle = _pos + _heading * static_cast<float>(_hull->keel_center_z);
  const engine::Vec2 step = _heading * static_cast<float>(_keel_step);
  return {middle + step, middle, middle - step};
}

Mount Ship::mount_local(SlotKey slot) const {
  const HullMounts& mounts = _models->hull_mounts(_level);
  switch (slot.kind) {
    case SlotKind::PORT:
      return mount_of(mounts.cannons_port, slot.index);
    case SlotKind::STARBOARD:
      return mount_of(mounts.cannons_starboard, slot.index);
    case SlotKind::HARPOON:
      return mount_of(mounts.harpoons, harpoon_mount_index(_level, slot.index));
    case SlotKind::PLATING:
      return mount_of(mounts.plating, slot.index);
    case SlotKind::CREW:
    case SlotKind::CREW_WEAPON:
      return mount_of(mounts.crew, slot.index);
    case SlotKind::CAPTAIN_ARMOR:
    case SlotKind::CAPTAIN_WEAPON:
    case SlotKind::SPYGLASS:
      return mounts.captain;
    case SlotKind::CREW_ARMOR:  // each of them wears his own
    case SlotKind::SUPPLY:
    case SlotKind::NONE:
      break;
  }
  return {};
}

engine::Vec3 Ship::to_world(const engine::Vec3& local) const { return position() + direction_to_world(local); }

engine::Vec3 Ship::direction_to_world(const engine::Vec3& local) const {
  // With the heading (1, 0) the port beam is (0, −1), so local (1, 2, 3) becomes (3, 2, −1).
  return engine::on_sea(port_beam() * local.x + _heading * local.z, local.y);
}

}  // namespace kav
