#include "game/naval/kav_combat.h"

#include <bit>

#include "engine/exact.h"
#include "game/naval/kav_boarding.h"
#include "game/naval/kav_sim.h"
#include "game/rules/kav_rules.h"

namespace kav {

using engine::Vec2;
using engine::Vec3;
namespace exact = engine::exact;

namespace {

constexpr double AIM_HEIGHT = 1.4;        // m above the sea, of the point aimed at on a ship
constexpr double MIN_AIM_DISTANCE = 1.0;  // m from the ship's centre; nearer points have no side
constexpr double MIN_ELEVATION_DEG = -8.0;
constexpr double PITCH_SPREAD = 0.35;  // share of the sideways spread that also goes up and down
constexpr double CLOCK_SLACK = 1e-6;   // s; so that a sum of steps reaches the time it should

constexpr int STARBOARD_CODE = 16;

// For models that don't say where their mouth is, in the weapon's frame.
constexpr Vec3 CANNON_MUZZLE{0.0f, 0.55f, 1.5f};
constexpr Vec3 HARPOON_MUZZLE{0.0f, 0.35f, 1.6f};

SlotKey cannon_slot(Side side, std::size_t index) {
  return {side == Side::PORT ? SlotKind::PORT : SlotKind::STARBOARD, static_cast<std::uint8_t>(index)};
}

SlotKey harpoon_slot(int launcher) { return {SlotKind::HARPOON, static_cast<std::uint8_t>(launcher)}; }

// Of the weapon on that slot, in the world. `muzzle` is in the weapon's frame; zero: its model doesn't say.
Vec3 muzzle_point(const Ship& ship, SlotKey slot, Vec3 muzzle, const Vec3& otherwise) {
  if (muzzle == Vec3(0.0f)) muzzle = otherwise;
  const Mount mount = ship.mount_local(slot);
  const Vec2 ahead = exact::heading(mount.yaw);
  const Vec2 offset = ahead * muzzle.z + Vec2{ahead.y, -ahead.x} * muzzle.x;
  return ship.to_world(mount.position + engine::on_sea(offset, muzzle.y));
}

// Which way a cannon looks when it isn't turned, on the sea plane.
Vec2 barrel(const Ship& ship, Side side, std::size_t cannon) {
  const Vec2 mount = exact::heading(ship.mount_local(cannon_slot(side, cannon)).yaw);
  const Vec2 axis = engine::flat(ship.direction_to_world(engine::on_sea(mount)));
  const Vec2 beam = ship.beam(side);
  return glm::dot(axis, beam) > 0.0f ? axis : beam;  // without a yaw of its own a mount looks ahead
}

double distance_to_hull(const Vec2& from, const Ship& ship) {
  double nearest = engine::INF;
  for (const Vec2& center : ship.keel_circles()) nearest = std::min(nearest, engine::distance(from, center));
  return nearest - ship.radius();
}

// Where a target will be when the shot arrives. The flight time depends on the answer, so it is refined.
template <class FlightTime>
Vec3 lead(const Ship& target, FlightTime flight_time) {
  const Vec3 now = engine::on_sea(target.pos2(), AIM_HEIGHT);
  Vec3 goal = now;
  for (int i = 0; i < 3; ++i) goal = now + engine::on_sea(target.velocity()) * static_cast<float>(flight_time(goal));
  return goal;
}

// The lower of the two angles at which a ball reaches a point `distance` away and `rise` above the muzzle.
double elevation_for(double distance, double rise) {
  const double highest = engine::radians(CANNON.max_elevation_deg);
  const double g = CANNON.gravity, v2 = CANNON.muzzle_speed * CANNON.muzzle_speed;
  const double disc = v2 * v2 - g * (g * distance * distance + 2.0 * rise * v2);
  if (disc < 0.0) return highest;  // out of reach
  const double angle = exact::atan2(v2 - std::sqrt(disc), g * distance);
  return engine::clamp(angle, engine::radians(MIN_ELEVATION_DEG), highest);
}

Vec3 lead_for_ball(const Vec3& muzzle, const Ship& target) {
  return lead(target, [&](const Vec3& goal) {
    const double distance = engine::distance(engine::flat(muzzle), engine::flat(goal));
    return distance / (CANNON.muzzle_speed * exact::cos(elevation_for(distance, goal.y - muzzle.y)));
  });
}

Vec3 lead_for_harpoon(const Vec3& muzzle, const Ship& target) {
  return lead(target, [&](const Vec3& goal) { return glm::length(goal - muzzle) / Rules::harpoon().speed; });
}

// Where a shot from over there strikes a hull.
struct Struck {
  Vec3 pos, normal;  // out of the hull
};
Struck facing(const Ship& target, const Ship& attacker) {
  const Vec3 way = engine::normalized(attacker.position() - target.position());
  return {target.position() + way * static_cast<float>(target.radius()) + engine::on_sea(Vec2(0.0f), AIM_HEIGHT), way};
}

Hit hit_of(const Landing& landing) {
  const Projectile& p = landing.projectile;
  return {.target = *landing.ship,
          .attacker = p.owner,
          .pos = p.pos,
          .normal = landing.normal,
          .level = p.level,
          .projectile = p.id};
}

}  // namespace

int slot_code(SlotKey cannon) { return cannon.index + (cannon.kind == SlotKind::STARBOARD ? STARBOARD_CODE : 0); }

Combat::Combat(Sim& sim, HarpoonLines& lines, Boarding& boarding, const Models& models, MatchEvents& events,
               engine::Random rng)
    : _sim(sim), _lines(lines), _boarding(boarding), _models(models), _events(events), _rng(rng) {
  _queued.reserve(256);
  events.eliminated.connect<&Combat::on_eliminated>(*this);
}

void Combat::tick(double dt) {
  fire_due_shots();
  for (const Landing& landing : _projectiles.fly(dt, &_sim)) land(landing);
  step_lines(dt);
}

void Combat::on_eliminated(const Elimination& news) {
  _lines.drop_lines_of(news.victim);
  _projectiles.remove_owner(news.victim);
  std::erase_if(_queued, [&](const QueuedShot& shot) { return shot.ship == &news.victim; });
}

// --- cannons ----------------------------------------------------------------------------------------

bool Combat::can_fire(const Ship& ship, Side side, const Vec2& point) const {
  if (!ship.can_act() || Rules::loaded_cannons(ship.state, side) == 0) return false;
  const Vec2 offset = point - ship.pos2();
  if (!engine::is_finite(offset) || engine::length_squared(offset) < MIN_AIM_DISTANCE * MIN_AIM_DISTANCE) return false;
  return std::abs(exact::signed_angle(ship.beam(side), offset)) <= engine::radians(CANNON.beam_arc_deg);
}

int Combat::fire_broadside(Ship& ship, Side side, const Vec3& aim_point, Ship* target,
                           std::optional<double> aim_error_deg) {
  if (target && (!target->afloat() || target == &ship)) target = nullptr;
  if (!engine::is_finite(aim_point)) return 0;
  if (!can_fire(ship, side, target ? target->pos2() : engine::flat(aim_point))) return 0;

  // A ship keeps the error of the bot that once sailed it, but a player's aim is his own.
  const bool bot = ship.state.controller == Controller::BOT;
  const double error = aim_error_deg.value_or(bot ? ship.aim_error_deg.value_or(0.0) : 0.0);
  _sim.cancel_supply(ship);
  int shots = 0;
  const auto& cannons = ship.state.cannons(side);
  for (std::size_t i = 0; i < cannons.size(); ++i) {
    if (cannons[i].reload > 0.0) continue;
    Rules::start_cannon_reload(ship.state, side, i);
    _queued.push_back({_sim.match_time() + CANNON.stagger * shots, &ship, side, i, aim_point, target, error});
    ++shots;
  }
  _events.fired.emit({ship, side, shots});
  return shots;
}

void Combat::fire_due_shots() {
  std::size_t waiting = 0;
  for (const QueuedShot& shot : _queued) {
    if (shot.at > _sim.match_time() + CLOCK_SLACK) {
      _queued[waiting++] = shot;
    } else if (shot.ship->can_act()) {
      fire_cannon(shot);
    }
  }
  _queued.resize(waiting);
}

void Combat::fire_cannon(const QueuedShot& shot) {
  const Ship& ship = *shot.ship;
  const auto& cannons = ship.state.cannons(shot.side);
  if (shot.cannon >= cannons.size()) return;  // gone since the order
  const int level = cannons[shot.cannon].level;
  const SlotKey slot = cannon_slot(shot.side, shot.cannon);
  const Vec3 muzzle = muzzle_point(ship, slot, _models.muzzle("cannon", level), CANNON_MUZZLE);
  const Vec3 direction = cannon_direction(shot, muzzle);
  const Projectile& ball = _projectiles.launch({.pos = muzzle,
                                                .vel = direction * static_cast<float>(CANNON.muzzle_speed),
                                                .kind = ProjectileKind::BALL,
                                                .level = level,
                                                .owner = shot.ship});
  _events.projectile_spawned.emit({*shot.ship, slot, ball});
}

// Toward the goal as far as the cannon turns and rises, and a little off.
Vec3 Combat::cannon_direction(const QueuedShot& shot, const Vec3& muzzle) {
  const bool follows = shot.target && shot.target->afloat();
  const Vec3 goal = follows ? lead_for_ball(muzzle, *shot.target) : shot.aim;
  const Vec2 beam = barrel(*shot.ship, shot.side, shot.cannon);
  Vec2 way = engine::flat(goal - muzzle);
  if (engine::length_squared(way) < 0.25) way = beam;  // too near to have a direction

  const double arc = engine::radians(CANNON.beam_arc_deg);
  const double off_beam = engine::clamp(exact::signed_angle(beam, way), -arc, arc);
  const double distance = std::sqrt(engine::length_squared(way));
  const double elevation = elevation_for(distance, goal.y - muzzle.y);

  // The order of these draws is part of every match.
  double yaw_error = _rng.real(-CANNON.spread_deg, CANNON.spread_deg);
  if (shot.aim_error_deg > 0.0) yaw_error += _rng.real(-shot.aim_error_deg, shot.aim_error_deg);
  const double pitch_error = _rng.real(-CANNON.spread_deg, CANNON.spread_deg) * PITCH_SPREAD;

  const Vec2 flat = exact::turned(beam, off_beam + engine::radians(yaw_error));
  const double pitch = std::min(elevation + engine::radians(pitch_error), engine::radians(CANNON.max_elevation_deg));
  return engine::on_sea(flat * static_cast<float>(exact::cos(pitch)), exact::sin(pitch));
}

// --- what shots meet -----------------------------------------------------------------------------------

void Combat::land(const Landing& landing) {
  const bool ball = landing.projectile.kind == ProjectileKind::BALL;
  if (landing.ship) return ball ? ball_strikes(landing) : harpoon_strikes(landing);
  _events.splashed.emit({landing.projectile, engine::on_sea(engine::flat(landing.projectile.pos))});
  if (!ball) harpoon_misses(landing.projectile);
}

void Combat::ball_strikes(const Landing& landing) {
  const Projectile& ball = landing.projectile;
  Ship& target = *landing.ship;
  Hit hit = hit_of(landing);
  if (_sim.is_lobby() || target.guard.no_harm) return _events.lobby_hit.emit(hit);

  hit.damage = Rules::cannon_damage(ball.level, &target.state);
  strike(hit);
  if (!ball.owner) return;
  const double stalled = _lines.stall(*ball.owner, target, _sim.match_time());
  if (stalled > 0.0) _events.reel_stalled.emit({.attacker = target, .victim = *ball.owner, .seconds = stalled});
}

void Combat::strike(Hit hit) {
  const DamageResult result = _sim.damage_ship(hit.target, hit.damage);
  hit.shield = result.shield;
  hit.hull = result.hull;
  if (hit.attacker) Rules::mark_combat(hit.attacker->state);
  _events.ship_hit.emit(hit);
  if (result.sank) _sim.referee.eliminate(hit.target, hit.attacker, Cause::SUNK);
}

void Combat::fire_blank(Ship& ship, Side side) {
  const SlotKey slot = cannon_slot(side, 0);
  const Projectile ball{.pos = muzzle_point(ship, slot, _models.muzzle("cannon", 1), CANNON_MUZZLE),
                        .vel = engine::on_sea(ship.beam(side)) * static_cast<float>(CANNON.muzzle_speed),
                        .owner = &ship};
  _events.projectile_spawned.emit({ship, slot, ball});
}

void Combat::hit(Ship& target, Ship& attacker, double damage) {
  if (!target.afloat()) return;
  const Struck place = facing(target, attacker);
  strike({.target = target, .attacker = &attacker, .pos = place.pos, .normal = place.normal, .damage = damage});
}

// --- harpoons --------------------------------------------------------------------------------------------

int Combat::free_launcher(const Ship& ship) const {
  return Rules::next_harpoon(ship.state, _lines.launchers_in_use(ship) | _projectiles.launchers_in_use(ship));
}

bool Combat::harpoon_ready(const Ship& ship) const { return ship.afloat() && free_launcher(ship) >= 0; }

bool Combat::can_harpoon(const Ship& ship, const Ship& target, HarpoonTolerance tolerance) const {
  return launcher_for(ship, target, tolerance) >= 0;
}

int Combat::launcher_for(const Ship& ship, const Ship& target, HarpoonTolerance tolerance) const {
  if (&ship == &target || !ship.can_act() || !target.can_act()) return -1;
  if (_sim.is_lobby() || target.guard.no_hook) return -1;
  if (ship.off_bow(target.pos2()) > engine::radians(Rules::harpoon().bow_arc_deg + tolerance.degrees)) return -1;

  const int launcher = free_launcher(ship);
  if (launcher < 0) return -1;
  const Vec2 mount = engine::flat(ship.to_world(ship.mount_local(harpoon_slot(launcher)).position));
  return distance_to_hull(mount, target) <= Rules::harpoon().range + tolerance.metres ? launcher : -1;
}

bool Combat::fire_harpoon(Ship& ship, Ship& target, HarpoonTolerance tolerance) {
  const int launcher = launcher_for(ship, target, tolerance);
  if (launcher < 0) return false;
  Rules::start_harpoon_shot(ship.state, launcher);
  _sim.cancel_supply(ship);

  const int level = ship.state.harpoons[static_cast<std::size_t>(launcher)].level;
  const SlotKey slot = harpoon_slot(launcher);
  const Vec3 muzzle = muzzle_point(ship, slot, _models.muzzle("harpoon", level), HARPOON_MUZZLE);
  const Vec3 direction = engine::normalized(lead_for_harpoon(muzzle, target) - muzzle);
  const Projectile& harpoon = _projectiles.launch({.pos = muzzle,
                                                   .vel = direction * static_cast<float>(Rules::harpoon().speed),
                                                   .kind = ProjectileKind::HARPOON,
                                                   .level = level,
                                                   .launcher = launcher,
                                                   .owner = &ship});
  _events.projectile_spawned.emit({ship, slot, harpoon});
  return true;
}

void Combat::harpoon_strikes(const Landing& landing) {
  const Projectile& harpoon = landing.projectile;
  Ship& victim = *landing.ship;
  if (!harpoon.owner->can_act() || victim.locked) {
    _events.harpoon_glanced.emit(hit_of(landing));
    harpoon_misses(harpoon);
    return;
  }
  Ship& attacker = *harpoon.owner;
  const HarpoonLine& line = _lines.attach(attacker, victim, harpoon.launcher, harpoon.pos, _sim.match_time());
  tell_bite({.victim = victim, .attacker = attacker, .line = line, .pos = harpoon.pos, .normal = landing.normal});
}

void Combat::tell_bite(const Harpooned& news) {
  Rules::mark_combat(news.attacker.state);
  Rules::mark_combat(news.victim.state);
  _sim.cancel_supply(news.victim);
  _events.harpooned.emit(news);
}

void Combat::harpoon_misses(const Projectile& harpoon) {
  Rules::start_harpoon_reload(harpoon.owner->state, harpoon.launcher);
  _events.harpoon_missed.emit(*harpoon.owner);
}

// --- lines -------------------------------------------------------------------------------------------------

void Combat::set_cutting(Ship& ship, bool on) { ship.cutting = on && ship.can_act() && held(ship); }

bool Combat::hold(Ship& ship, Ship& victim, double line_hp) {
  const int launcher = std::countr_one(_lines.launchers_in_use(ship) | _projectiles.launchers_in_use(ship));
  if (!ship.can_act() || !victim.can_act() || launcher >= std::ssize(ship.state.harpoons)) return false;
  const Struck place = facing(victim, ship);
  const HarpoonLine& line = _lines.attach_holding(ship, victim, launcher, place.pos, line_hp, _sim.match_time());
  tell_bite({.victim = victim, .attacker = ship, .line = line, .pos = place.pos, .normal = place.normal});
  return true;
}

void Combat::release(const Ship& ship) { _lines.drop_lines_of(ship); }

LineStatus Combat::line_status(const Ship& ship) const { return _lines.status(ship, _sim.match_time()); }

void Combat::step_lines(double dt) {
  _lines.drop_idle();
  for (const HarpoonLine& line : _lines.cut(dt, _sim.match_time())) {
    Rules::start_harpoon_reload(line.attacker->state, line.launcher);
    _events.line_cut.emit({.victim = *line.victim,
                           .attacker = *line.attacker,
                           .line = line,
                           .pos = line.victim->to_world(line.hit_local)});
  }
  for (const LinePair& pair : _lines.reel(dt, _sim.match_time())) start_boarding(*pair.attacker, *pair.victim);
}

void Combat::start_boarding(Ship& attacker, Ship& defender) {
  if (!linked(attacker, defender)) return;  // one of them has just begun another battle
  _lines.drop_lines_of(attacker);
  _lines.drop_lines_of(defender);
  _boarding.start(attacker, defender);
  _events.boarding_started.emit(attacker, defender);
}

}  // namespace kav
