#include "game/bots/idling.h"

#include "engine/exact.h"
#include "game/bots/storm_sense.h"
#include "game/world/random_place.h"

namespace kav::bots {

using engine::Vec2;

namespace {

constexpr double MAP_SHARE = 0.85;  // without a storm
constexpr double LEAST_AREA_M = 20.0;
constexpr double CAMP_OFF_SHORE_M = 25.0, ROAM_OFF_SHORE_M = 40.0;
constexpr double CAMP_TURN = 1.2;  // radians: how far off the side that faces the middle
constexpr double CAMP_R = 6.0, CAMP_NEAR_M = 120.0;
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
  if (b.idle_s <= 0.0 || engine::distance(b.idle_point, b.ship.pos2()) < ROAMED_M) {
    b.idle_s = _guild.rng.real(_guild.tuning.idling.roam_s[0], _guild.tuning.idling.roam_s[1]);
    b.idle_point = roaming_goal(b);
  }
  _helm.sail_to(b, b.idle_point, 2);
}

// Toward a weaker ship, else to an island in reach, else anywhere.
Vec2 Idling::roaming_goal(const Brain& b) {
  if (const Ship* prey = _lookout.nearest_weaker(b)) return prey->pos2();
  const std::vector<IslandInfo>& islands = _guild.world.islands();
  const auto [center, radius] = area();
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
  const Ship* feared = b.activity == Activity::FLEE ? b.target : nullptr;  // until now
  b.activity = Activity::CAMP;
  const Area around = area();
  if (feared || b.idle_s <= 0.0 || engine::distance(b.idle_point, around.center) > around.radius) {
    leave_camp(b);
    b.idle_s = _guild.rng.real(_guild.tuning.idling.camp_s[0], _guild.tuning.idling.camp_s[1]);
    b.idle_point = new_camp(b, around, feared);
  }
  const double distance = engine::distance(b.idle_point, b.ship.pos2());
  _helm.stop_at(b, b.idle_point, CAMP_R, distance > CAMP_NEAR_M ? 3 : 1);
}

void Idling::leave_camp(Brain& b) {
  if (b.camp >= 0) --_campers[static_cast<std::size_t>(b.camp)];
  b.camp = -1;
}

// Off an island, on the side that faces the middle of the area.
Vec2 Idling::new_camp(Brain& b, const Area& around, const Ship* feared) {
  b.camp = roomiest_island(b.ship.pos2(), around, feared);
  if (b.camp < 0) return random_place(_guild.rng, around.center, 0.5 * around.radius);
  ++_campers[static_cast<std::size_t>(b.camp)];
  const IslandInfo& island = _guild.world.islands()[static_cast<std::size_t>(b.camp)];
  const double yaw = engine::exact::yaw_of(around.center - island.pos) + _guild.rng.real(-CAMP_TURN, CAMP_TURN);
  return off_shore(island, engine::exact::heading(yaw), CAMP_OFF_SHORE_M);
}

// A near one with few campers, and out of the way of a ship that he just fled from, or he would sail to and fro before
// it.
int Idling::roomiest_island(const Vec2& pos, const Area& area, const Ship* feared) {
  int best = -1;
  double least_cost = engine::INF;
  for (const IslandInfo& island : _guild.world.islands()) {
    if (engine::distance(island.pos, area.center) > area.radius - island.radius) continue;
    if (feared) {
      const double its_way = engine::distance(island.pos, feared->pos2());
      if (its_way < engine::distance(island.pos, pos)) continue;
      if (its_way < island.radius + _guild.tuning.flight.close_r) continue;
    }
    double cost = engine::length_squared(island.pos - pos) * _guild.rng.real(0.8, 1.25);
    cost *= 1.0 + _guild.tuning.idling.crowding * _campers[static_cast<std::size_t>(island.index)];
    if (cost >= least_cost) continue;
    least_cost = cost;
    best = island.index;
  }
  return best;
}

}  // namespace kav::bots
