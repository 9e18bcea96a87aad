#include "game/bots/licence.h"

#include "game/bots/storm_sense.h"

namespace kav::bots {

namespace {

constexpr double LAST_CIRCLE_M = 1.0;  // the storm's last circle is a point
constexpr double ANY_RATIO = 1e9, WHOLE_MAP = 2.2;
constexpr double GOLDEN = 0.6180339887;  // spreads the ships' ids evenly over 0 to 1

// Whether this captain's time for duels has come.
bool duels(const Fleet& fleet, const Brain& b, double share) {
  const auto [from, to] = fleet.calendar().duels;
  if (b.character.passive || share < from) return false;
  if (fleet.sim.alive_count() <= fleet.tuning.hunt.duel_all_afloat) return true;
  const double place = b.ship.id() * GOLDEN;
  return share >= engine::lerp(from, to, place - std::floor(place));
}

bool is_practice_hunt_on(const Fleet& fleet, const Brain& b) {
  return b.character.always_hunts &&
         (b.ship.level() >= 2 || fleet.sim.match_time() > fleet.tuning.hunt.practice_after_s);
}

void set_reach(Licence& l, const Fleet& fleet, const Brain& b, double share) {
  const Tuning::Hunt& tuning = fleet.tuning.hunt;
  const Calendar& calendar = fleet.calendar();
  l.radius = b.character.hunt_r;
  l.ratio = l.fair_ratio = b.character.hunt_ratio;
  if (fleet.is_practice()) return;

  const double ripeness = std::min(1.0, share / calendar.late_from);
  l.radius *= engine::lerp(tuning.early_r, 1.0, ripeness);
  l.ratio *= engine::lerp(tuning.early_ratio, 1.0, ripeness);
  if (b.character.personality == Personality::HUNTER && b.ship.level() >= 2) l.radius *= tuning.level2_hunter_r;
  if (l.skirmish) {
    const bool level2 = share >= calendar.skirmish_level2_from;
    l.max_level = level2 ? 2 : 1;
    l.ratio = std::min(l.ratio, level2 ? calendar.skirmish_level2_ratio : tuning.skirmish_ratio);
  }
  l.fair_ratio = l.ratio;
  const auto at_least = [&](double radius, double ratio) {
    l.radius = std::max(l.radius, radius);
    l.ratio = std::max(l.ratio, ratio);
  };
  if (l.late) at_least(tuning.late_r, tuning.late_ratio);
  if (l.duel) at_least(tuning.duel_r, tuning.duel_ratio);
  if (l.final_hunt) at_least(WHOLE_MAP * fleet.sim.map_radius(), ANY_RATIO);
}

}  // namespace

Licence licence_now(const Fleet& fleet, const Brain& b) {
  const Calendar& calendar = fleet.calendar();
  const std::size_t personality = index_of(b.character.personality);
  const double share = storm_share(fleet);
  const bool last_circle = fleet.storm.next_radius() <= LAST_CIRCLE_M;

  Licence l;
  l.late = share >= calendar.late_from;
  l.final_hunt = l.late && last_circle && !fleet.is_practice();
  l.late_fight = l.late && last_circle && !fleet.storm.is_inside_storm(b.ship.pos2());
  l.duel = !l.late && fleet.now >= b.duel_rest_until && duels(fleet, b, share);
  const bool hunts = l.late || l.duel || share >= calendar.hunt_from[personality] || is_practice_hunt_on(fleet, b);
  l.skirmish = !hunts && share >= calendar.skirmish_from[personality] && fleet.now >= b.skirmish_rest_until;
  l.any = !b.character.passive && (hunts || l.skirmish) && (l.late || fleet.now >= b.rest_until);
  set_reach(l, fleet, b, share);
  return l;
}

}  // namespace kav::bots
