/*
 * Gives a ship without a task somewhere to sail. At each decision idle() runs down one clock and
 * either roams from goal to goal or circles a camp, and a new place is drawn when the clock runs
 * out or the old place no longer serves. Both ways share the brain's idle point, which is a
 * destination for a roamer and the middle of the ring for a camper. A count of campers for each
 * island spreads the ships out, so a camp has to be left before another is taken.
 */
#include "game/bots/idling.h"

#include "engine/exact.h"
#include "game/bots/storm_sense.h"
#include "game/world/random_place.h"

namespace kav::bots {

using engine::Vec2;

namespace {

constexpr double MAP_SHARE = 0.85;  // without a storm
constexpr double LEAST_AREA_M = 20.0;
constexpr Range CAMP_OFF_SHORE_M{25.0, 75.0};  // each his own, so that those of one island don't crowd
constexpr double CAMP_NEAR_M = 120.0;
constexpr double ROAM_OFF_SHORE_M = 40.0;
constexpr double ROAMED_M = 60.0;
constexpr double SOUND_HULL = 0.5;
constexpr int ROAM_TRIES = 8;

Vec2 off_shore(const IslandInfo& island, const Vec2& direction, double distance) {
  return island.pos + direction * static_cast<float>(island.radius + distance);
}

}  // namespace

Idling::Idling(Guild& guild, Helm& helm, Lookout& lookout)
    : _guild(guild), _helm(helm), _lookout(lookout), _campers(guild.world.islands().size()) {}

Idling::Area Idling::area() const {
  if (!_guild.storm.enabled()) return {Vec2(0.0f), MAP_SHARE * _guild.sim.map_radius()};
  // The floor keeps the area usable when the margin eats up a small circle: a radius of 50 m less
  // a margin of 40 m still gives 20 m.
  return {_guild.storm.next_center(), std::max(LEAST_AREA_M, _guild.storm.next_radius() - storm_margin(_guild))};
}

void Idling::idle(Brain& b, double interval) {
  b.idle_s -= interval;
  if (roams(b)) {
    roam(b);
  } else {
    camp(b);
  }
}

bool Idling::roams(const Brain& b) const {
  return b.character.personality == Personality::HUNTER && hull_share(b.ship) >= SOUND_HULL &&
         (!_guild.is_practice() || b.character.always_hunts);
}

// --- roaming --------------------------------------------------------------------------------------------

void Idling::roam(Brain& b) {
  b.activity = Activity::ROAM;
  // A camp still held means that he has just turned from camping, and the idle point is then an
  // island's middle, not a goal.
  if (b.camp >= 0 || b.idle_s <= 0.0 || engine::distance(b.idle_point, b.ship.pos2()) < ROAMED_M) {
    leave_camp(b);
    b.idle_s = _guild.rng.real(_guild.tuning.idling.roam_s[0], _guild.tuning.idling.roam_s[1]);
    b.idle_point = roaming_goal(b);
  }
  _helm.sail_to(b, b.idle_point, 2);
}

// Toward a weaker ship, else to an island in reach, else anywhere.
Vec2 Idling::roaming_goal(const Brain& b) {
  // The place where the prey is now; the goal doesn't follow it afterwards.
  if (const Ship* prey = _lookout.nearest_weaker(b)) return prey->pos2();
  const std::vector<IslandInfo>& islands = _guild.world.islands();
  const auto [center, radius] = area();
  // Random tries keep the choice varied and cheap. Without islands the loop is skipped, as there
  // would be no index to draw.
  for (int i = 0; i < ROAM_TRIES && !islands.empty(); ++i) {
    const IslandInfo& island =
        islands[static_cast<std::size_t>(_guild.rng.whole(0, static_cast<int>(islands.size()) - 1))];
    if (engine::distance(island.pos, center) > radius) continue;
    if (engine::distance(island.pos, b.ship.pos2()) > _guild.tuning.idling.roam_m) continue;
    return off_shore(island, engine::normalized(b.ship.pos2() - island.pos), ROAM_OFF_SHORE_M);
  }
  return random_place(_guild.rng, center, radius);
}

// --- camping --------------------------------------------------------------------------------------------

void Idling::camp(Brain& b) {
  // Has to be read before the next line overwrites the activity.
  const Ship* feared = b.activity == Activity::FLEE ? b.target : nullptr;  // until now
  b.activity = Activity::CAMP;
  const Area around = area();
  // The whole ring must fit: in an area of 300 m, a ring of 120 m may have its middle up to 180 m
  // from the center.
  if (feared || b.idle_s <= 0.0 || engine::distance(b.idle_point, around.center) > around.radius - b.idle_r) {
    leave_camp(b);
    b.idle_s = _guild.rng.real(_guild.tuning.idling.camp_s[0], _guild.tuning.idling.camp_s[1]);
    find_camp(b, around, feared);
  }
  sail_round(b);
}

// Slowly, and all the same way round: ships that lay still would look abandoned.
void Idling::sail_round(Brain& b) {
  constexpr float LEAD = 0.4f;  // along the tangent, as a share of the radius
  const Vec2 out = engine::normalized(b.ship.pos2() - b.idle_point);
  // The goal runs ahead of the ship, about 22° farther round, since the tangent of 0.4 is taken
  // anew at each decision.
  const Vec2 goal = b.idle_point + (out + Vec2{-out.y, out.x} * LEAD) * static_cast<float>(b.idle_r);
  const bool there = engine::distance(b.idle_point, b.ship.pos2()) < b.idle_r + CAMP_NEAR_M;
  _helm.sail_to(b, goal, there ? 1 : 3);
}

void Idling::leave_camp(Brain& b) {
  if (b.camp >= 0) --_campers[static_cast<std::size_t>(b.camp)];
  // Makes a second call harmless: the count goes down once for each camp.
  b.camp = -1;
}

// Off an island; where there is none, in open water.
void Idling::find_camp(Brain& b, const Area& around, const Ship* feared) {
  const double off = _guild.rng.real(CAMP_OFF_SHORE_M[0], CAMP_OFF_SHORE_M[1]);
  b.camp = roomiest_island(b.ship.pos2(), around, feared);
  if (b.camp < 0) {
    b.idle_point = random_place(_guild.rng, around.center, 0.5 * around.radius);
    // At most 0.5 + 0.4 = 0.9 of the area's radius, so the ring passes the test in camp().
    b.idle_r = std::min(off, 0.4 * around.radius);
    return;
  }
  const IslandInfo& island = _guild.world.islands()[static_cast<std::size_t>(b.camp)];
  b.idle_point = island.pos;
  b.idle_r = island.radius + off;
  ++_campers[static_cast<std::size_t>(b.camp)];
}

// A near one with few campers, and out of the way of a ship that he just fled from, or he would sail to and fro before
// it.
int Idling::roomiest_island(const Vec2& pos, const Area& area, const Ship* feared) {
  int best = -1;
  double least_cost = engine::INF;
  for (const IslandInfo& island : _guild.world.islands()) {
    // Reckons with the widest ring, so that whatever distance find_camp() drew, camp() doesn't
    // reject the island at once.
    if (engine::distance(island.pos, area.center) > area.radius - island.radius - CAMP_OFF_SHORE_M[1]) continue;
    if (feared) {
      const double its_way = engine::distance(island.pos, feared->pos2());
      // Nearer to the feared ship than to him.
      if (its_way < engine::distance(island.pos, pos)) continue;
      if (its_way < island.radius + _guild.tuning.flight.close_r) continue;
    }
    double cost = engine::length_squared(island.pos - pos) * _guild.rng.real(0.8, 1.25);
    // At a crowding of 1, one camper doubles the cost. As the cost goes by the distance squared,
    // that equals an island 1.4 times as far away.
    cost *= 1.0 + _guild.tuning.idling.crowding * _campers[static_cast<std::size_t>(island.index)];
    if (cost >= least_cost) continue;
    least_cost = cost;
    best = island.index;
  }
  return best;
}

}  // namespace kav::bots
