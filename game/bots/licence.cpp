/*
 * Works out from the storm's progress and the captain's character what he may attack now: how far
 * off, how strong and of which level. licence_now first settles the flags, then set_reach turns
 * them into a radius and odds, so the flags have to be complete by then. Lookout reads the result
 * from the Brain when it sorts ships into threats and prey.
 */
#include "game/bots/licence.h"

#include "game/bots/storm_sense.h"

namespace kav::bots {

namespace {

constexpr double LAST_CIRCLE_M = 1.0;  // the storm's last circle is a point
constexpr double ANY_RATIO = 1e9, WHOLE_MAP = 2.2;
constexpr double GOLDEN = 0.6180339887;  // spreads the ships' ids evenly over 0 to 1

// Whether this captain's time for duels has come.
bool duels(const Guild& guild, const Brain& b, double share) {
  const auto [from, to] = guild.calendar().duels;
  if (b.character.passive || share < from) return false;
  if (guild.sim.alive_count() <= guild.tuning.hunt.duel_all_afloat) return true;
  // Each ship gets its own fixed moment between from and to. Id 1 lands at 0.618 of the window and
  // id 2 at 1.236, of which 0.236 counts.
  const double place = b.ship.id() * GOLDEN;
  return share >= engine::lerp(from, to, place - std::floor(place));
}

bool is_practice_hunt_on(const Guild& guild, const Brain& b) {
  return b.character.always_hunts &&
         (b.ship.level() >= 2 || guild.sim.match_time() > guild.tuning.hunt.practice_after_s);
}

void set_reach(Licence& l, const Guild& guild, const Brain& b, double share) {
  const Tuning::Hunt& tuning = guild.tuning.hunt;
  const Calendar& calendar = guild.calendar();
  l.radius = b.character.hunt_r;
  l.ratio = l.fair_ratio = b.character.hunt_ratio;
  if (guild.is_practice()) return;

  const double ripeness = std::min(1.0, share / calendar.late_from);
  l.radius *= engine::lerp(tuning.early_r, 1.0, ripeness);
  l.ratio *= engine::lerp(tuning.early_ratio, 1.0, ripeness);
  if (b.character.personality == Personality::HUNTER && b.ship.level() >= 2) l.radius *= tuning.level2_hunter_r;
  if (l.skirmish) {
    const bool level2 = share >= calendar.skirmish_level2_from;
    l.max_level = level2 ? 2 : 1;
    l.ratio = std::min(l.ratio, level2 ? calendar.skirmish_level2_ratio : tuning.skirmish_ratio);
  }
  // Taken before the raises below, so that Lookout::is_prey can still tell fair odds from those
  // that only a late hour or a duel allows.
  l.fair_ratio = l.ratio;
  const auto at_least = [&](double radius, double ratio) {
    l.radius = std::max(l.radius, radius);
    l.ratio = std::max(l.ratio, ratio);
  };
  if (l.late) at_least(tuning.late_r, tuning.late_ratio);
  if (l.duel) at_least(tuning.duel_r, tuning.duel_ratio);
  if (l.final_hunt) at_least(WHOLE_MAP * guild.sim.map_radius(), ANY_RATIO);
}

}  // namespace

Licence licence_now(const Guild& guild, const Brain& b) {
  const Calendar& calendar = guild.calendar();
  const std::size_t personality = index_of(b.character.personality);
  const double share = storm_share(guild);
  const bool last_circle = guild.storm.next_radius() <= LAST_CIRCLE_M;

  Licence l;
  l.late = share >= calendar.late_from;
  l.final_hunt = l.late && last_circle && !guild.is_practice();
  l.late_fight = l.late && last_circle && !guild.storm.is_inside_storm(b.ship.pos2());
  // Late, duel and skirmish exclude one another: a duel needs an hour that isn't late, a skirmish
  // one in which he may not hunt at all.
  l.duel = !l.late && guild.now >= b.duel_rest_until && duels(guild, b, share);
  const bool hunts = l.late || l.duel || share >= calendar.hunt_from[personality] || is_practice_hunt_on(guild, b);
  l.skirmish = !hunts && share >= calendar.skirmish_from[personality] && guild.now >= b.skirmish_rest_until;
  // The general rest holds back hunts, duels and skirmishes, but no longer counts once it is late.
  l.any = !b.character.passive && (hunts || l.skirmish) && (l.late || guild.now >= b.rest_until);
  set_reach(l, guild, b, share);
  return l;
}

}  // namespace kav::bots
