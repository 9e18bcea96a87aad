#include "game/bots/hunting.h"

#include "game/bots/estimates.h"
#include "game/rules/kav_rules.h"

namespace kav::bots {

using engine::Vec2;

namespace {

constexpr double FAR_OUT_M = 60.0;  // beyond the harpoon's range: full speed
constexpr double CLOSING_M = 15.0;  // beyond it: half speed, then slow for the shot
constexpr double BACK_OFF_M = 120.0;
constexpr double CLOSING_MPS = 3.0, SHOT_MPS = 0.5;  // faster than a prey that runs

// Where the prey will be by the time the hunter has come closer: up to 4 s of its way.
Vec2 led(const Ship& prey, double distance) {
  const double seconds = engine::clamp(distance / 20.0, 0.0, 4.0);
  return prey.pos2() + prey.heading() * static_cast<float>(prey.speed * seconds);
}

// The least sail, from `usual` on, that gains so much on the prey's way from the hunter; or all of it.
int sail_for(const Ship& hunter, const Ship& prey, double faster, int usual) {
  const double runs = glm::dot(prey.velocity(), engine::normalized(prey.pos2() - hunter.pos2()));
  int sail = usual;
  while (sail < SPEEDS.max_throttle && Rules::stage_speed(hunter.level(), sail) < runs + faster) ++sail;
  return sail;
}

}  // namespace

void Hunting::follow(Brain& b, Ship& prey) {
  b.boards = wants_to_board(b, prey);
  if (b.boards) {
    approach(b, prey);
  } else {
    _gunnery.circle(b, prey, BOT.broadside_range);
  }
}

// In a skirmish with a ship of level 2 the guns decide, where the mode wants it so.
bool Hunting::may_harpoon(const Brain& b, const Ship& prey) const {
  if (b.character.passive || b.ship.state.harpoons.empty()) return false;
  return !b.licence.skirmish || prey.level() < 2 || _guild.calendar().skirmish_level2_harpoons;
}

bool Hunting::wants_to_board(const Brain& b, const Ship& prey) const {
  const Tuning::Harpoon& tuning = _guild.tuning.harpoon;
  return may_harpoon(b, prey) && outmatches(b.ship.state, prey.state, BOT.harpoon_deck_advantage) &&
         seconds_to_sink(b.ship.state, prey.state) >= tuning.sink_s;
}

void Hunting::approach(Brain& b, Ship& prey) {
  const Tuning::Harpoon& tuning = _guild.tuning.harpoon;
  const double range = Rules::harpoon().range;
  const double distance = engine::distance(prey.pos2(), b.ship.pos2());
  if (distance > range + FAR_OUT_M) return _helm.sail_to(b, led(prey, distance), 3);

  // A prey that got loose a moment ago is taken again from closer by.
  const bool again = b.reeled == &prey && _guild.now - b.reeled_at < tuning.again_s;
  const auto [least, most] = again ? tuning.again_gap_m : tuning.gap_m;
  const double gap = hull_gap(b.ship, prey);
  if (gap < least) {
    const Vec2 away = engine::normalized(b.ship.pos2() - prey.pos2());
    return _helm.sail_to(b, b.ship.pos2() + away * static_cast<float>(BACK_OFF_M), 2);
  }
  if (!_guild.combat.harpoon_ready(b.ship)) {
    return _gunnery.circle(b, prey, again ? tuning.again_ring_m : tuning.ring_m);
  }
  const bool in_reach = distance <= range + CLOSING_M && gap <= most;
  const int sail = in_reach ? sail_for(b.ship, prey, SHOT_MPS, 1) : sail_for(b.ship, prey, CLOSING_MPS, 2);
  _helm.sail_to(b, led(prey, distance), sail);
  if (gap > most || !_guild.combat.fire_harpoon(b.ship, prey)) return;
  ++(again ? _guild.counts.harpoons_again : _guild.counts.harpoons);
}

}  // namespace kav::bots
