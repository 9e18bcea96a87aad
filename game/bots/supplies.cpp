/*
 * Decides when a captain uses a supply and which one. think makes the choice: in calm he repairs
 * first and then sees to the shield, in a fight he takes what helps fastest within the lull that
 * the guns leave him. The sim has the last word in use, and only what it accepts is noted and
 * counted.
 */
#include "game/bots/supplies.h"

#include "game/rules/kav_rules.h"

namespace kav::bots {

void Supplies::think(Brain& b, bool reeling) {
  const ShipState& s = b.ship.state;
  // Noted before the early return, since lull_s measures from it how long he has been out of
  // reach.
  if (_gunnery.has_enemy_in_range(b)) b.in_range_at = _guild.now;
  if (s.use_kind || b.ship.locked || Rules::supplies_total(s) == 0) return;
  const bool calm = !reeling && s.combat_timer >= _guild.tuning.supplies.calm_s;
  if (const std::optional<Supply> kind = calm ? choose_in_peace(b) : choose_in_fight(b)) use(b, *kind, calm);
}

bool Supplies::can_repair(const Ship& ship) const {
  // Only the storm counts here; other grounds for a refusal are passed over.
  return _guild.sim.action_refusal(ship, SupplyAction::REPAIR) != Refusal::STORM;
}

std::optional<Supply> Supplies::choose_in_peace(const Brain& b) const {
  const Tuning::Supplies& tuning = _guild.tuning.supplies;
  const ShipState& s = b.ship.state;
  if (s.combat_timer >= tuning.calm_repair_s && can_repair(b.ship)) {
    const bool needs_kit = hull_share(b.ship) < tuning.kit_hull;
    if (needs_kit && Rules::can_use_supply(s, Supply::REPAIR_BIG)) return Supply::REPAIR_BIG;
    if (Rules::can_use_supply(s, Supply::REPAIR_SMALL)) return Supply::REPAIR_SMALL;
  }
  return Rules::best_supply(s, SupplyAction::SHIELD);
}

// Of what can be used up before the guns speak again, the quickest help.
std::optional<Supply> Supplies::choose_in_fight(const Brain& b) const {
  // While he can fire, only a supply that takes no time would pass the check below.
  const double time = _gunnery.can_fire_now(b) ? 0.0 : lull_s(b);
  std::optional<Supply> best;
  double best_rate = 0.0;
  for (std::size_t i = 0; i < SUPPLIES.size(); ++i) {
    const Supply kind = static_cast<Supply>(i);
    const SupplyRow& row = SUPPLIES[i];
    if (row.use_s > time || !Rules::can_use_supply(b.ship.state, kind)) continue;
    if (row.bar == Bar::HULL && !can_repair(b.ship)) continue;
    // 60 points in 3 s, 20 a second, beat 100 in 8 s, 12.5 a second. On a tie the earlier row
    // stays, and a supply that gains nothing is not chosen.
    const double rate = Rules::supply_gain(b.ship.state, kind) / row.use_s;
    if (rate <= best_rate) continue;
    best = kind;
    best_rate = rate;
  }
  return best;
}

// How long a supply may take now.
double Supplies::lull_s(const Brain& b) const {
  const Tuning::Supplies& tuning = _guild.tuning.supplies;
  const double hull = hull_share(b.ship);
  if (!_gunnery.has_enemy_in_range(b)) {
    if (hull >= tuning.fight_hull) return tuning.lull_s;
    // Only after got_away_s out of range is there time for a whole big repair; before that fight_s
    // is the limit.
    const bool got_away = _guild.now - b.in_range_at >= tuning.got_away_s;
    return got_away ? SUPPLIES[Supply::REPAIR_BIG].use_s : tuning.fight_s;
  }
  if (hull >= tuning.reload_hull || _guild.is_practice()) return 0.0;
  return std::min(tuning.reload_s, _gunnery.seconds_to_broadside(b));
}

void Supplies::use(Brain& b, Supply kind, bool calm) {
  if (_guild.sim.use_supply(b.ship, kind, true) != Refusal::NONE) return;
  b.use_at = _guild.now;
  b.use_was_calm = calm;
  ++(calm ? _guild.counts.calm_supplies : _guild.counts.fight_supplies);
}

}  // namespace kav::bots
