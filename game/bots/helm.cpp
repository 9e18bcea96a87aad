#include "game/bots/helm.h"

#include "engine/exact.h"
#include "game/bots/storm_sense.h"
#include "game/core/kav_rules.h"

namespace kav::bots {

using engine::Vec2;

namespace {

constexpr double MAP_EDGE_M = 80.0;       // goals keep this far from it
constexpr double FULL_RUDDER_DEG = 18.0;  // off the bow
constexpr double SHARP_TURN_DEG = 110.0;  // farther off the bow, full speed only makes the turn wider
// A rudder this small changes nothing that anybody sees, but a ship that holds her course costs less.
constexpr double IDLE_RUDDER = 0.02;

// Stopping: from this much farther away at slow speed, and the last of the way the ship glides.
constexpr double SLOW_EARLY_M = 25.0, BRAKE_RESERVE_M = 3.0, GLIDE_SHARE = 0.6;

constexpr double ISLANDS_FROM_M = 300.0;  // all that is looked at ahead of a ship
constexpr double TANGENT_M = 60.0;        // the least distance at which a ship is steered past an island
constexpr double BESIDE_M = 1.5;          // the nearest that a ship is led past an island which holds her goal

constexpr double SHELTER_RESERVE_M = 30.0;
constexpr double SMALL_SHELTER_M = 40.0, SHELTER_STOP_R = 25.0;  // too small to sail about in

constexpr double HALF_HULL = 0.45;  // of the length: the ends are narrow

constexpr double PASSING_M = 6.0;

constexpr double STUCK_PROMISE_M = 12.0, STUCK_SHARE = 0.3;

double half_length(const Ship& ship) { return HALF_HULL * ship.hull_length(); }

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

// Whether two ships that hold their courses stay clear of each other for a while.
bool passes(const Ship& ship, const Ship& other, double seconds) {
  const Vec2 offset = other.pos2() - ship.pos2(), drift = other.velocity() - ship.velocity();
  const double nearest_s =
      engine::clamp(-glm::dot(offset, drift) / std::max(1e-4, engine::length_squared(drift)), 0.0, seconds);
  const double nearest = std::sqrt(engine::length_squared(offset + drift * static_cast<float>(nearest_s)));
  return nearest > half_length(ship) + ship.radius() + PASSING_M + half_length(other);
}

bool is_sharp_turn(const Ship& ship, const Vec2& to) {
  return glm::dot(ship.heading(), engine::normalized(to - ship.pos2())) < 0.4f;
}

int throttle_to_stop(const Ship& ship, const Course& course) {
  const double brake = ship.speed * ship.speed / (2.0 * SPEEDS.decel) + BRAKE_RESERVE_M;
  const double left = engine::distance(course.goal, ship.pos2()) - course.stop_r;
  if (left <= GLIDE_SHARE * brake) return 0;
  return left <= brake + SLOW_EARLY_M ? 1 : 3;
}

}  // namespace

Helm::Helm(Sea& sea) : _sea(sea), _islands(sea.world.radius(), sea.world.islands(), ISLANDS_FROM_M) {
  _near.reserve(sea.sim.ships().size());
}

// --- orders ---------------------------------------------------------------------------------------------

void Helm::set_goal(Brain& b, Vec2 goal, int throttle) {
  const double limit = _sea.sim.map_radius() - MAP_EDGE_M;
  const double out = std::sqrt(engine::length_squared(goal));
  if (out > limit) goal *= static_cast<float>(limit / out);
  goal += _sea.world.collide_circle(goal, b.ship.radius() + BESIDE_M);
  b.course.goal = goal;
  b.course.steer_to = way_round_islands(b, goal);
  b.course.has_goal = true;
  b.course.throttle = throttle;
  if (is_sharp_turn(b.ship, b.course.steer_to)) turn_in_free_water(b);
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

void Helm::heave_to(Brain& b) {
  b.course.has_goal = false;
  b.course.throttle = 0;
}

void Helm::take_shelter(Brain& b, int throttle) {
  const double radius = std::max(0.0, _sea.storm.next_radius() - storm_margin(_sea) - SHELTER_RESERVE_M);
  const Vec2 out = b.ship.pos2() - _sea.storm.next_center();
  const double distance = std::min(radius, std::sqrt(engine::length_squared(out)));
  const Vec2 goal = _sea.storm.next_center() + engine::normalized(out) * static_cast<float>(distance);
  if (radius < SMALL_SHELTER_M) {
    stop_at(b, goal, SHELTER_STOP_R, throttle);
  } else {
    sail_to(b, goal, throttle);
  }
}

Vec2 Helm::mooring(const Ship& ship, int island, const Vec2& shore) const {
  const IslandInfo& info = _sea.world.islands()[static_cast<std::size_t>(island)];
  Vec2 out = shore - info.pos;
  if (engine::length_squared(out) < 1.0) out = ship.pos2() - info.pos;
  const double distance = info.radius + ship.radius() + _sea.tuning.helm.mooring_gap_m;
  return info.pos + engine::normalized(out) * static_cast<float>(distance);
}

// --- islands --------------------------------------------------------------------------------------------

std::optional<Helm::Obstacle> Helm::first_island(const Ship& ship, const Vec2& goal) const {
  const Vec2 way = goal - ship.pos2();
  const Vec2 ahead = engine::normalized(way);
  const double look = std::min(std::sqrt(engine::length_squared(way)), _sea.tuning.helm.look_ahead_m);
  const double room = ship.radius() + _sea.tuning.helm.island_gap_m + 0.25 * ship.hull_length();
  std::optional<Obstacle> first;
  double first_along = engine::INF;
  for (const IslandCircle& island : _islands.near(ship.pos2())) {
    double clearance = island.radius + room;
    const double goal_out = engine::distance(goal, island.pos);
    if (goal_out < clearance + 4.0) clearance = island.radius + ship.radius() + BESIDE_M;  // the goal lies at it
    const Vec2 offset = island.pos - ship.pos2();
    const double along = glm::dot(offset, ahead);
    if (along < -0.3 * clearance || along > look + clearance || along >= first_along) continue;
    if (std::abs(engine::cross(ahead, offset)) >= clearance) continue;
    first = Obstacle{island, clearance};
    first_along = along;
  }
  return first;
}

// The goal, or a point beside the first island on the way to it.
Vec2 Helm::way_round_islands(Brain& b, const Vec2& goal) const {
  const Vec2 pos = b.ship.pos2(), way = goal - pos;
  const std::optional<Obstacle> obstacle =
      engine::length_squared(way) < 1.0 ? std::nullopt : first_island(b.ship, goal);
  if (!obstacle) {
    b.passing_island = -1;
    return goal;
  }
  const auto& [island, clearance] = *obstacle;
  const Vec2 to_island = island.pos - pos;
  const double off_line = engine::cross(engine::normalized(way), to_island);  // positive: the island is to starboard
  // An island nearly dead ahead is passed on the side once chosen, or the ship would sway before it.
  const bool keeps_side = island.index == b.passing_island && std::abs(off_line) < 0.3 * clearance;
  if (!keeps_side) b.passing_side = off_line > 0.0 ? -1.0 : 1.0;
  b.passing_island = island.index;

  // Along the tangent to the clear circle; from inside it a little outward.
  const double distance = std::sqrt(engine::length_squared(to_island));
  const double ahead =
      distance > clearance ? std::sqrt(distance * distance - clearance * clearance) : distance - clearance;
  const Vec2 starboard{-to_island.y, to_island.x};
  const Vec2 tangent = engine::normalized(to_island * static_cast<float>(ahead) +
                                          starboard * static_cast<float>(b.passing_side * clearance));
  return pos + tangent * static_cast<float>(std::max(ahead, TANGENT_M));
}

// A sharp turn takes a wide circle. Where an island lies in it the ship turns the other way, or slowly.
void Helm::turn_in_free_water(Brain& b) {
  const Vec2 port = b.ship.port_beam();
  const float side = glm::dot(port, b.course.steer_to - b.ship.pos2()) > 0.0f ? 1.0f : -1.0f;
  if (has_room_to_turn(b.ship, port * side)) return;
  if (has_room_to_turn(b.ship, port * -side)) {
    b.course.steer_to = b.ship.pos2() - port * (side * static_cast<float>(TANGENT_M));
  } else {
    b.course.throttle = std::min(b.course.throttle, 1);
  }
}

bool Helm::has_room_to_turn(const Ship& ship, const Vec2& beam) const {
  const ShipLevel& level = at_level(SHIP_LEVELS, ship.level());
  const double radius = level.speed_full / engine::radians(level.turn_full);
  const Vec2 center = ship.pos2() + beam * static_cast<float>(radius);
  return std::ranges::none_of(_islands.near(ship.pos2()), [&](const IslandCircle& island) {
    return engine::distance(center, island.pos) < radius + island.radius + ship.radius();
  });
}

// Ahead of the bow until the first shore; infinite when there is none within the horizon.
double Helm::free_water(const Ship& ship, double horizon) const {
  double free = engine::INF;
  for (const IslandCircle& island : _islands.near(ship.pos2())) {
    const Vec2 offset = island.pos - ship.pos2();
    const double clearance = island.radius + 0.8 * ship.radius();
    const double along = glm::dot(offset, ship.heading());
    const double off_line = engine::cross(ship.heading(), offset);
    if (along < -clearance || std::abs(off_line) >= clearance) continue;
    const double shore = along - std::sqrt(clearance * clearance - off_line * off_line);
    if (shore <= horizon) free = std::min(free, std::max(0.0, shore - half_length(ship)));
  }
  return free;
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
  const Tuning::Helm& tuning = _sea.tuning.helm;
  const double speed = std::max(0.0, b.ship.speed);
  const double brake = speed * speed / (2.0 * SPEEDS.decel);
  const double free = free_water(b.ship, brake + speed * interval + half_length(b.ship) + 25.0);
  if (free == engine::INF) return;
  const double limit = speed_to_arrive(tuning.arrive_mps, free - tuning.shore_gap_m);
  b.course.throttle_limit = std::min(b.course.throttle_limit, throttle_under(limit, b.ship));
}

// Where another hull lies, and how fast it comes nearer.
struct Helm::Approach {
  Vec2 way;  // unit vector
  double gap, closing;
};

Helm::Approach Helm::approach(const Ship& ship, const Ship& other) {
  const Vec2 offset = other.pos2() - ship.pos2();
  const Vec2 way = engine::normalized(offset);
  const double gap = glm::dot(offset, way) - reach(ship, way) - reach(other, way);
  return {way, std::max(0.0, gap), glm::dot(ship.velocity() - other.velocity(), way)};
}

// Of all ships on a collision course only the first one met matters.
void Helm::watch_hulls(Brain& b) {
  const Tuning::Helm& tuning = _sea.tuning.helm;
  const Ship& ship = b.ship;
  _sea.sim.ships_near_into(ship.pos2(), tuning.hulls_m, _near);
  std::optional<Approach> first;
  double first_s = tuning.hulls_s;
  for (const Ship* other : _near) {
    if (other == &ship || other->locked || _sea.combat.linked(ship, *other)) continue;
    const Approach a = approach(ship, *other);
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
  ++_sea.counts.unsticks;
  b.unstick_s = _sea.tuning.helm.back_s + _sea.tuning.helm.turn_s;
  b.unstick_rudder = _sea.rng.chance(0.5) ? 1.0 : -1.0;
  b.passing_island = -1;
  double nearest = 200.0;
  for (const IslandCircle& island : _islands.near(b.ship.pos2())) {
    const Vec2 offset = island.pos - b.ship.pos2();
    const double shore = std::sqrt(engine::length_squared(offset)) - island.radius;
    if (shore >= nearest) continue;
    nearest = shore;
    const bool to_port = engine::cross(b.ship.heading(), offset) < 0.0;
    b.unstick_rudder = to_port ? 1.0 : -1.0;
  }
}

void Helm::back_out(Brain& b, double dt) {
  b.unstick_s -= dt;
  b.ship.throttle = b.unstick_s > _sea.tuning.helm.turn_s ? -1 : 2;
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
