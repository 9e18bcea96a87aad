#include "game/bots/helm.h"

#include "engine/exact.h"
#include "game/bots/storm_sense.h"
#include "game/rules/kav_rules.h"

namespace kav::bots {

using engine::Vec2;

namespace {

constexpr double MAP_EDGE_M = 80.0;       // goals keep this far from it
constexpr double FULL_RUDDER_DEG = 18.0;  // off the bow
constexpr double SHARP_TURN_DEG = 110.0;  // farther off the bow, full speed only makes the turn wider
constexpr double SHARP_TURN_COS = 0.4;    // from about 66° on it matters what lies beside the ship
constexpr float TURN_MARK_M = 60.0f;
constexpr double SHORE_GAP_M = 1.5, MOORING_R = 4.0;
// A rudder this small changes nothing that anybody sees, but a ship that holds its course costs less.
constexpr double IDLE_RUDDER = 0.02;

// Stopping: from this much farther away at slow speed, and the last of the way the ship glides.
constexpr double SLOW_EARLY_M = 25.0, BRAKE_RESERVE_M = 3.0, GLIDE_SHARE = 0.6;

constexpr double SHELTER_RESERVE_M = 30.0;
constexpr double SMALL_SHELTER_M = 40.0, SHELTER_STOP_R = 25.0;  // too small to sail about in

constexpr double PASSING_M = 6.0;  // between hulls that don't need to dodge

constexpr double STUCK_PROMISE_M = 12.0, STUCK_SHARE = 0.3;

// The greatest speed from which the ship gets down to `arrive` within a distance.
double speed_to_arrive(double arrive, double distance) {
  return std::sqrt(arrive * arrive + 2.0 * SPEEDS.decel * std::max(0.0, distance));
}

// The highest throttle under a speed limit.
int throttle_under(double limit, const Ship& ship) {
  for (const int throttle : {3, 2}) {
    if (Rules::stage_speed(ship.level(), throttle) <= limit) return throttle;
  }
  return ship.speed < limit - 0.4 ? 1 : 0;
}

// How far a hull reaches in a direction, taken as an ellipse.
double reach(const Ship& ship, const Vec2& direction) {
  const double along = half_length(ship) * glm::dot(ship.heading(), direction);
  const double across = ship.radius() * engine::cross(ship.heading(), direction);
  return std::sqrt(along * along + across * across);
}

// Where another hull lies, and how fast it comes nearer.
struct Approach {
  Vec2 way;  // unit vector
  double gap, closing;
};

Approach approach(const Ship& ship, const Ship& other) {
  const Vec2 offset = other.pos2() - ship.pos2();
  const Vec2 way = engine::normalized(offset);
  const double gap = glm::dot(offset, way) - reach(ship, way) - reach(other, way);
  return {way, std::max(0.0, gap), glm::dot(ship.velocity() - other.velocity(), way)};
}

// Whether two ships that hold their courses stay clear of each other for a while.
bool passes(const Ship& ship, const Ship& other, double seconds) {
  const Vec2 offset = other.pos2() - ship.pos2(), drift = other.velocity() - ship.velocity();
  const double nearest_s =
      engine::clamp(-glm::dot(offset, drift) / std::max(1e-4, engine::length_squared(drift)), 0.0, seconds);
  const double nearest = std::sqrt(engine::length_squared(offset + drift * static_cast<float>(nearest_s)));
  return nearest > half_length(ship) + ship.radius() + PASSING_M + half_length(other);
}

int throttle_to_stop(const Ship& ship, const Course& course) {
  const double brake = ship.speed * ship.speed / (2.0 * SPEEDS.decel) + BRAKE_RESERVE_M;
  const double left = engine::distance(course.goal, ship.pos2()) - course.stop_r;
  if (left <= GLIDE_SHARE * brake) return 0;
  return left <= brake + SLOW_EARLY_M ? 1 : 3;
}

}  // namespace

Helm::Helm(Guild& guild) : _guild(guild) { _near.reserve(guild.sim.ships().size()); }

// --- orders ---------------------------------------------------------------------------------------------

void Helm::set_goal(Brain& b, Vec2 goal, int throttle) {
  if (!engine::is_finite(goal)) return heave_to(b);
  const double limit = _guild.sim.map_radius() - MAP_EDGE_M;
  const double out = std::sqrt(engine::length_squared(goal));
  if (out > limit) goal *= static_cast<float>(limit / out);
  goal += _guild.world.collide_circle(goal, b.ship.radius() + SHORE_GAP_M);
  b.course.goal = goal;
  b.course.steer_to = _chart.way_to(goal, b);
  b.course.has_goal = true;
  b.course.throttle = throttle;
  turn_clear_of_islands(b);
}

// A sharp turn takes a wide circle. Where an island lies in it the ship turns the other way, or slowly.
void Helm::turn_clear_of_islands(Brain& b) {
  const Vec2 way = b.course.steer_to - b.ship.pos2();
  const double length = std::sqrt(engine::length_squared(way));
  if (glm::dot(b.ship.heading(), way) >= SHARP_TURN_COS * length) return;
  const bool to_port = glm::dot(b.ship.port_beam(), way) > 0.0f;
  const Side side = to_port ? Side::PORT : Side::STARBOARD, other_side = to_port ? Side::STARBOARD : Side::PORT;
  if (_chart.has_room_to_turn(b.ship, side)) return;
  if (_chart.has_room_to_turn(b.ship, other_side)) {
    b.course.steer_to = b.ship.pos2() + b.ship.beam(other_side) * TURN_MARK_M;
  } else {
    b.course.throttle = std::min(b.course.throttle, 1);
  }
}

void Helm::sail_to(Brain& b, const Vec2& goal, int throttle) {
  set_goal(b, goal, throttle);
  b.course.stops = false;
}

void Helm::stop_at(Brain& b, const Vec2& goal, double radius, int throttle) {
  set_goal(b, goal, throttle);
  b.course.stops = true;
  b.course.stop_r = radius;
}

void Helm::moor_at(Brain& b, int island, const Vec2& shore, int throttle) {
  stop_at(b, _chart.mooring(b.ship, island, shore), MOORING_R, throttle);
}

void Helm::heave_to(Brain& b) {
  b.course.has_goal = false;
  b.course.throttle = 0;
}

void Helm::take_shelter(Brain& b, int throttle) {
  const double radius = std::max(0.0, _guild.storm.next_radius() - storm_margin(_guild) - SHELTER_RESERVE_M);
  const Vec2 out = b.ship.pos2() - _guild.storm.next_center();
  const double distance = std::min(radius, std::sqrt(engine::length_squared(out)));
  const Vec2 goal = _guild.storm.next_center() + engine::normalized(out) * static_cast<float>(distance);
  if (radius < SMALL_SHELTER_M) {
    stop_at(b, goal, SHELTER_STOP_R, throttle);
  } else {
    sail_to(b, goal, throttle);
  }
}

// --- looking ahead --------------------------------------------------------------------------------------

void Helm::look_ahead(Brain& b, double interval) {
  b.course.throttle_limit = SPEEDS.max_throttle;
  b.course.dodge = 0.0;
  if (b.ship.locked) return;
  watch_shore(b, interval);
  watch_hulls(b);
}

void Helm::watch_shore(Brain& b, double interval) {
  const Tuning::Helm& tuning = _guild.tuning.helm;
  const double speed = std::max(0.0, b.ship.speed);
  const double brake = speed * speed / (2.0 * SPEEDS.decel);
  const double free = _chart.free_water(b.ship, brake + speed * interval + half_length(b.ship) + 25.0);
  if (free == engine::INF) return;
  const double limit = speed_to_arrive(tuning.arrive_mps, free - tuning.shore_gap_m);
  b.course.throttle_limit = std::min(b.course.throttle_limit, throttle_under(limit, b.ship));
}

// Of all ships on a collision course only the first one met matters. One alongside would stay there, where both have
// the same goal.
void Helm::watch_hulls(Brain& b) {
  const Tuning::Helm& tuning = _guild.tuning.helm;
  const Ship& ship = b.ship;
  _guild.sim.ships_near_into(ship.pos2(), tuning.hulls_m, _near);
  std::optional<Approach> first;
  double first_s = tuning.hulls_s;
  for (const Ship* other : _near) {
    if (other == &ship || other->locked || _guild.combat.linked(ship, *other)) continue;
    const Approach a = approach(ship, *other);
    if (a.gap < PASSING_M) {
      const double rudder = tuning.dodge_rudder * (1.0 - a.gap / PASSING_M);
      b.course.dodge = std::copysign(rudder, glm::dot(ship.port_beam(), a.way));
    }
    if (a.closing <= 0.6 * tuning.arrive_mps || a.gap >= first_s * a.closing || passes(ship, *other, first_s)) continue;
    first = a;
    first_s = a.gap / a.closing;
  }
  if (!first) return;
  // Everybody turns to starboard, so that two who meet head-on turn apart.
  if (glm::dot(ship.heading(), first->way) > 0.3f) b.course.dodge = tuning.dodge_rudder;
  if (glm::dot(ship.velocity(), first->way) <= 0.5f) return;  // braking wouldn't help
  const double allowed = speed_to_arrive(tuning.arrive_mps, first->gap - tuning.shore_gap_m);
  const int limit = first->closing > allowed - 0.3 ? 0 : first->closing > allowed - 2.0 ? 1 : SPEEDS.max_throttle;
  b.course.throttle_limit = std::min(b.course.throttle_limit, limit);
}

// --- stuck ships ----------------------------------------------------------------------------------------

void Helm::check_progress(Brain& b, double interval, bool held) {
  Progress& progress = b.progress;
  const Vec2& pos = b.ship.pos2();
  if (b.course.throttle < 1 || !b.course.has_goal || b.unstick_s > 0.0) {
    progress = {.last = pos};
    return;
  }
  progress.clock += interval;
  progress.promised_m += std::abs(b.ship.speed) * interval;
  progress.made_m += engine::distance(pos, progress.last);
  progress.last = pos;
  if (progress.clock < BOT.unstick_s) return;
  const bool stuck = progress.promised_m >= STUCK_PROMISE_M && progress.made_m < STUCK_SHARE * progress.promised_m;
  if (stuck && !held) start_backing_out(b);
  progress = {.last = pos};
}

// Astern, then ahead, the bow turning away from the island all the time.
void Helm::start_backing_out(Brain& b) {
  ++_guild.counts.unsticks;
  b.unstick_s = _guild.tuning.helm.back_s + _guild.tuning.helm.turn_s;
  b.passing_island = -1;
  const IslandCircle* island = _chart.nearest_island(b.ship.pos2());
  const bool to_port =
      island ? glm::dot(b.ship.port_beam(), island->pos - b.ship.pos2()) > 0.0f : _guild.rng.chance(0.5);
  b.unstick_rudder = to_port ? 1.0 : -1.0;
}

void Helm::back_out(Brain& b, double dt) {
  b.unstick_s -= dt;
  b.ship.throttle = b.unstick_s > _guild.tuning.helm.turn_s ? -1 : 2;
  b.ship.rudder = b.unstick_rudder;
}

// --- the step -------------------------------------------------------------------------------------------

void Helm::steer(Brain& b, double dt) {
  if (b.unstick_s > 0.0) return back_out(b, dt);
  Ship& ship = b.ship;
  const Course& course = b.course;
  int throttle = std::min(course.throttle, course.throttle_limit);
  double rudder = course.dodge;
  if (course.has_goal) {
    const double off_bow = engine::exact::signed_angle(ship.heading(), course.steer_to - ship.pos2());
    rudder += off_bow / engine::radians(FULL_RUDDER_DEG);
    if (std::abs(off_bow) > engine::radians(SHARP_TURN_DEG)) throttle = std::min(throttle, 2);
    if (course.stops) throttle = std::min(throttle, throttle_to_stop(ship, course));
  }
  ship.throttle = throttle;
  ship.rudder = std::abs(rudder) < IDLE_RUDDER ? 0.0 : engine::clamp(rudder, -1.0, 1.0);
}

}  // namespace kav::bots
