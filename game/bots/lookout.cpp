/*
 * Sorts the ships around a captain into threats and prey and hands back the nearest threat, the
 * direction away from all threats, and the best prey. look gathers the candidates, drops those not
 * yet noticed and asks is_threat before is_prey, so a feared ship is not weighed as prey there.
 * Whoever has attacked him is judged at the end. Power estimates and sightings are kept from one
 * look to the next, in tables shared by all captains.
 */
#include "game/bots/lookout.h"

#include "engine/exact.h"
#include "game/bots/storm_sense.h"

namespace kav::bots {

using engine::Vec2;

namespace {

constexpr double ESTIMATE_S = 0.5;
constexpr double BEYOND_RANGE_M = 40.0;  // ships a little out of range are worth a look

// Until the first fights bots leave each other alone.
bool is_peace(const Guild& guild) { return storm_share(guild) < guild.calendar().first_fight(); }

bool flees_from(const Brain& b, const Ship& ship) { return b.activity == Activity::FLEE && b.target == &ship; }

// How fast a ship comes at a place; 0 when it heads elsewhere.
double coming_mps(const Ship& ship, const Vec2& at, double aim_deg) {
  // The part of the speed that points at the place: 10 m/s at 20° off the line counts as 9.4, if
  // aim_deg allows 20°.
  const double on_course = glm::dot(ship.heading(), engine::normalized(at - ship.pos2()));
  return on_course > engine::exact::cos(engine::radians(aim_deg)) ? ship.speed * on_course : 0.0;
}

}  // namespace

// Ship ids serve as indices into both tables, so they have to stay below the number of ships at
// construction. _sights takes its size from _powers and relies on being declared after it.
Lookout::Lookout(Guild& guild)
    : _guild(guild), _powers(guild.sim.ships().size()), _sights(_powers.size() * _powers.size()) {
  _near.reserve(_powers.size());
}

// Many captains judge the same ships, so an estimate serves all of them for a moment.
double Lookout::power(const Ship& ship) {
  Power& power = _powers[static_cast<std::size_t>(ship.id())];
  if (_guild.now - power.at >= ESTIMATE_S) power = {Rules::power(ship.state), _guild.now};
  return power.value;
}

Lookout::Contact Lookout::contact(const Brain& b, Ship& ship) {
  return {ship, engine::distance(ship.pos2(), b.ship.pos2()), power(ship) / std::max(1.0, power(b.ship))};
}

// The list is either the sim's own or _near, which the next search overwrites, so it has to be
// used before asking again.
const std::vector<Ship*>& Lookout::ships_around(const Brain& b) {
  if (b.licence.final_hunt) return _guild.sim.alive_ships();
  const double r = std::max({b.licence.radius, b.character.flee_r, CANNON.range + BEYOND_RANGE_M});
  if (b.licence.any || !is_peace(_guild) || _guild.is_practice()) {
    _guild.sim.ships_near_into(b.ship.pos2(), r, _near);
  } else {  // only humans are of interest
    _near = _guild.humans;
    std::erase_if(_near, [&](const Ship* human) { return engine::distance(human->pos2(), b.ship.pos2()) > r; });
  }
  return _near;
}

// Has to be asked at every look, since asking is what keeps a sighting alive. A ship first seen at
// 10.0 s by a captain who needs 0.8 s is ignored at 10.5 and noticed at 11.0. A gap longer than
// sight_gap_s starts the wait anew.
bool Lookout::notices(const Brain& b, const Ship& ship) {
  Sight& sight = _sights[static_cast<std::size_t>(b.ship.id()) * _powers.size() + static_cast<std::size_t>(ship.id())];
  if (_guild.now - sight.last > _guild.tuning.attention.sight_gap_s) sight.first = _guild.now;
  sight.last = _guild.now;
  return _guild.now - sight.first >= b.character.reaction_s;
}

Sighting Lookout::look(const Brain& b) {
  Sighting seen;
  for (Ship* ship : ships_around(b)) {
    if (ship == &b.ship || !notices(b, *ship)) continue;
    const Contact c = contact(b, *ship);
    if (is_threat(b, c)) {
      if (!waits_for_loot(b, c)) add_threat(b, c, seen);
    } else if (is_prey(b, c)) {
      const double prey_worth = worth(b, c);
      if (prey_worth <= seen.prey_worth) continue;
      seen.prey = ship;
      seen.prey_worth = prey_worth;
    }
  }
  // Comes last, because it may replace the prey that the loop has chosen.
  if (Ship* attacker = answered_attacker(_guild, b)) judge_attacker(b, *attacker, seen);
  return seen;
}

bool Lookout::is_threat(const Brain& b, const Contact& c) const {
  const Tuning::Flight& tuning = _guild.tuning.flight;
  const bool feared =
      c.ratio > b.character.flee_ratio || (c.ratio > tuning.weak_ratio && hull_share(b.ship) < tuning.weak_hull);
  if (!feared || b.licence.late || c.ship.locked) return false;
  if (is_peace(_guild) && !_guild.sim.seats.is_human(c.ship)) return false;
  if (c.distance < close_r(b)) return true;
  // Fleeing ends later than it starts, or he would waver at the edge. With flee_r 200 and keep_r
  // 1.5 he takes fright below 200 m, yet goes on up to 300 m while the ship still comes on or
  // flee_until hasn't passed.
  const bool keeps_fleeing = flees_from(b, c.ship);
  if (c.distance >= b.character.flee_r * (keeps_fleeing ? tuning.keep_r : 1.0)) return false;
  const double coming = coming_mps(c.ship, b.ship.pos2(), tuning.aim_deg);
  if (keeps_fleeing && (coming > tuning.keep_mps || _guild.now < b.flee_until)) return true;
  return c.distance < b.character.flee_r && coming > tuning.closing_mps;
}

double Lookout::close_r(const Brain& b) const { return std::min(b.character.flee_r, _guild.tuning.flight.close_r); }

// Right beside a cache a captain waits until the threat gets serious. One that shoots at him is serious.
bool Lookout::waits_for_loot(const Brain& b, const Contact& c) const {
  const double serious_m = _guild.tuning.flight.close_while_waiting * close_r(b);
  return b.waited_s > 0.0 && c.distance > serious_m && !flees_from(b, c.ship);
}

void Lookout::add_threat(const Brain& b, const Contact& c, Sighting& seen) {
  const Vec2 away = (b.ship.pos2() - c.ship.pos2()) / static_cast<float>(std::max(c.distance, 1.0));
  // A threat at 50 m pushes with 0.02, one at 100 m with 0.01. Nearer than 30 m the push grows no
  // more.
  seen.away += away / static_cast<float>(std::max(c.distance, 30.0));
  if (c.distance >= seen.threat_m) return;
  seen.threat = &c.ship;
  seen.threat_m = c.distance;
}

// A chase that doesn't get nearer for long is hopeless until the prey itself comes closer.
bool Lookout::has_given_up(const Brain& b, const Contact& c) const {
  const Tuning::Hunt& tuning = _guild.tuning.hunt;
  // With nearest_m 120 and progress_m 10 the prey counts again once it is nearer than 110 m.
  return &c.ship == b.target && _guild.now - b.nearer_at >= tuning.give_up_s &&
         c.distance >= b.nearest_m - tuning.progress_m && !b.licence.late && !b.character.always_hunts;
}

bool Lookout::is_prey(const Brain& b, const Contact& c) const {
  const Licence& l = b.licence;
  if (!l.any || c.distance >= l.radius || c.ratio >= l.ratio || c.ship.locked || c.ship.level() > l.max_level) {
    return false;
  }
  if (has_given_up(b, c)) return false;
  if (_guild.storm.is_inside_storm(c.ship.pos2()) && !is_worth_the_storm(b, c.ship)) return false;
  if (_guild.combat.held_by_other(c.ship, b.ship)) return false;
  // With fair odds, a ship in a fight is left to whoever fights it.
  const bool busy = c.ship.state.combat_timer < _guild.tuning.hunt.busy_s && &c.ship != b.target;
  // Matters only where a late hour or a duel has raised the ratio: with 0.8 fair and 1.2 allowed,
  // a busy ship at 0.7 is still prey, one at 1.0 is not.
  return !busy || c.ratio < l.fair_ratio || !(l.late || l.duel);
}

// Can be negative, as for a strong ship far off, which is why a Sighting starts at -FAR_AWAY.
double Lookout::worth(const Brain& b, const Contact& c) const {
  const Tuning::Prey& tuning = _guild.tuning.prey;
  return tuning.weakness * (1.0 - c.ratio) - tuning.distance * c.distance / std::max(1.0, b.licence.radius) +
         tuning.level * c.ship.level() + tuning.damage * (1.0 - hull_share(c.ship)) +
         (&c.ship == b.target ? tuning.current : 0.0);
}

// A feared attacker is fled from; any other comes before all prey.
void Lookout::judge_attacker(const Brain& b, Ship& attacker, Sighting& seen) {
  const Contact c = contact(b, attacker);
  if (c.ratio > b.character.flee_ratio && !b.licence.late && !_guild.is_practice()) {
    add_threat(b, c, seen);
  } else {
    // He needs no licence to answer: is_prey isn't asked, and prey_worth keeps its old value.
    seen.prey = &attacker;
  }
}

Ship* Lookout::nearest_weaker(const Brain& b) {
  if (!b.licence.any) return nullptr;
  Ship* nearest = nullptr;
  double nearest_m = FAR_AWAY;
  _guild.sim.ships_near_into(b.ship.pos2(), _guild.tuning.hunt.roam_r, _near);
  for (Ship* ship : _near) {
    if (ship == &b.ship || ship->locked || ship->level() > b.licence.max_level) continue;
    const Contact c = contact(b, *ship);
    if (c.distance >= nearest_m || c.ratio >= b.licence.ratio || is_outside_next(_guild, ship->pos2())) continue;
    nearest = ship;
    nearest_m = c.distance;
  }
  return nearest;
}

}  // namespace kav::bots
