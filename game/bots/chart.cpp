/*
 * Answers the helm's questions by geometry on circles: each island is its radius plus a clearance
 * for the ship, and the ship is a point. A way is the tangent past the first circle on the line to
 * the goal, free water is the distance to where the bow's line enters a circle, and room to turn
 * compares the turning circle with the islands. The only thing remembered between calls is the
 * island being passed and its side, kept in the brain.
 */
#include "game/bots/chart.h"

namespace kav::bots {

using engine::Vec2;

namespace {

constexpr double SIGHT_M = 300.0;     // more than any ship looks ahead
constexpr double TANGENT_M = 60.0;    // a ship is steered past an island at a point at least this far away
constexpr double MOORED_GAP_M = 1.5;  // what is left beside an island that holds the goal

}  // namespace

// The grid is built for SIGHT_M, so a longer look ahead needs that constant raised too, or islands
// would be missed.
Chart::Chart(const Guild& guild) : _guild(guild), _islands(guild.world.radius(), guild.world.islands(), SIGHT_M) {}

Vec2 Chart::way_to(const Vec2& goal, Brain& b) const {
  const Vec2 pos = b.ship.pos2();
  const std::optional<Obstacle> obstacle = first_obstacle(b.ship, goal);
  if (!obstacle) {
    // Forgets the island, so that meeting it again chooses the side afresh.
    b.passing_island = -1;
    return goal;
  }
  const auto& [center, island, clearance] = *obstacle;
  const Vec2 to_island = center - pos;
  const double off_line = engine::cross(engine::normalized(goal - pos), to_island);  // positive: to starboard
  // An island nearly dead ahead is passed on the side once chosen, or the ship would sway before it.
  const bool keeps_side = island == b.passing_island && std::abs(off_line) < 0.3 * clearance;
  // Takes the shorter way round: an island to starboard is passed to port (-1), one to port or
  // dead ahead to starboard (1).
  if (!keeps_side) b.passing_side = off_line > 0.0 ? -1.0 : 1.0;
  b.passing_island = island;

  // Along the tangent to the clear circle; from inside it a little outward.
  const double distance = std::sqrt(engine::length_squared(to_island));
  // Length of the tangent by Pythagoras: 50 m from the centre with a clearance of 30 gives 40.
  // Inside the circle it is negative, at 25 m it is -5, which turns the course away from the
  // island.
  const double ahead =
      distance > clearance ? std::sqrt(distance * distance - clearance * clearance) : distance - clearance;
  const Vec2 starboard{-to_island.y, to_island.x};
  const Vec2 tangent = engine::normalized(to_island * static_cast<float>(ahead) +
                                          starboard * static_cast<float>(b.passing_side * clearance));
  return pos + tangent * static_cast<float>(std::max(ahead, TANGENT_M));
}

std::optional<Chart::Obstacle> Chart::first_obstacle(const Ship& ship, const Vec2& goal) const {
  const Tuning::Helm& tuning = _guild.tuning.helm;
  const Vec2 way = goal - ship.pos2();
  const Vec2 ahead = engine::normalized(way);
  const double look = std::min(std::sqrt(engine::length_squared(way)), tuning.look_ahead_m);
  const double room = ship.radius() + tuning.island_gap_m + 0.25 * ship.hull_length();
  std::optional<Obstacle> first;
  double first_along = engine::INF;
  for (const IslandCircle& island : _islands.near(ship.pos2())) {
    double clearance = island.radius + room;
    // An island this near the goal gets the small clearance instead, or the ship would be steered
    // round the very place it wants to reach.
    const bool holds_goal = engine::distance(goal, island.pos) < clearance + 4.0;
    if (holds_goal) clearance = island.radius + ship.radius() + MOORED_GAP_M;
    const Vec2 offset = island.pos - ship.pos2();
    const double along = glm::dot(offset, ahead);
    // Drops islands well astern, beyond the look ahead, or farther along than the one already
    // found. A centre slightly abaft the beam still counts, so the ship does not turn in too early
    // while rounding.
    if (along < -0.3 * clearance || along > look + clearance || along >= first_along) continue;
    // The way has length 1, so the cross product is the centre's distance from it in metres.
    if (std::abs(engine::cross(ahead, offset)) >= clearance) continue;
    first = {island.pos, island.index, clearance};
    first_along = along;
  }
  return first;
}

double Chart::free_water(const Ship& ship, double horizon) const {
  double free = engine::INF;
  for (const IslandCircle& island : _islands.near(ship.pos2())) {
    const Vec2 offset = island.pos - ship.pos2();
    const double clearance = island.radius + 0.8 * ship.radius();
    const double along = glm::dot(offset, ship.heading());
    const double off_line = engine::cross(ship.heading(), offset);
    if (along < -clearance || std::abs(off_line) >= clearance) continue;
    // Where the line enters the circle: a centre 100 m along and 30 m aside with a clearance of 50
    // gives 100 - 40 = 60. The test above keeps the root real.
    const double shore = along - std::sqrt(clearance * clearance - off_line * off_line);
    // The horizon is compared from the middle of the ship, while the result counts from the bow
    // and is 0 when already there.
    if (shore <= horizon) free = std::min(free, std::max(0.0, shore - half_length(ship)));
  }
  return free;
}

bool Chart::has_room_to_turn(const Ship& ship, Side side) const {
  const ShipLevel& level = at_level(SHIP_LEVELS, ship.level());
  // Speed divided by turning rate in radians: 10 m/s at 0.1 rad/s needs 100 m.
  const double radius = level.speed_full / engine::radians(level.turn_full);
  const Vec2 center = ship.pos2() + ship.beam(side) * static_cast<float>(radius);
  return std::ranges::none_of(_islands.near(ship.pos2()), [&](const IslandCircle& island) {
    // Measures against the whole disc, so an island lying inside the turning circle rules it out
    // too.
    return engine::distance(center, island.pos) < radius + island.radius + ship.radius();
  });
}

Vec2 Chart::mooring(const Ship& ship, int island, const Vec2& shore) const {
  // The island must be a real index; the -1 that stands for none in the brain must not come here.
  const IslandInfo& info = _guild.world.islands()[static_cast<std::size_t>(island)];
  Vec2 out = shore - info.pos;
  // A place within a metre of the centre gives no usable direction, so the ship moors on the side
  // it is already on.
  if (engine::length_squared(out) < 1.0) out = ship.pos2() - info.pos;
  const double distance = info.radius + ship.radius() + _guild.tuning.helm.mooring_gap_m;
  return info.pos + engine::normalized(out) * static_cast<float>(distance);
}

const IslandCircle* Chart::nearest_island(const Vec2& pos) const {
  const std::span<const IslandCircle> near = _islands.near(pos);
  // Measured to the shore, so a big island may win over a small one whose centre is nearer;
  // negative on the island itself.
  const auto shore_m = [&](const IslandCircle& island) { return engine::distance(island.pos, pos) - island.radius; };
  const auto nearest = std::ranges::min_element(near, {}, shore_m);
  return nearest == near.end() ? nullptr : &*nearest;
}

}  // namespace kav::bots
