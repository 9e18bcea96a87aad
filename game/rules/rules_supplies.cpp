// Using supplies, and what the storm takes and rest gives back.

#include "game/rules/kav_rules.h"

namespace kav::Rules {
namespace {

constexpr double LEAST_GAIN = 0.5;  // a supply that would add less is not worth spending

const SupplyRow& row_of(Supply kind) { return SUPPLIES[kind]; }

double& value_of(ShipState& s, Bar bar) { return bar == Bar::SHIELD ? s.shield : s.hull_hp; }
double value_of(const ShipState& s, Bar bar) { return bar == Bar::SHIELD ? s.shield : s.hull_hp; }
double max_of(const ShipState& s, Bar bar) { return bar == Bar::SHIELD ? s.shield_max : s.hull_max; }

// What a gain is a share of: the ship's own maximum, but no more than that of the reference level.
double gain_base(const ShipState& s, Bar bar) {
  const bool shield = bar == Bar::SHIELD;
  const int level = shield ? overrides.shield_gain_ref_level.value_or(SUPPLY_USE.shield_gain_ref_level)
                           : overrides.hull_gain_ref_level.value_or(SUPPLY_USE.hull_gain_ref_level);
  if (level <= 0 || level >= MAX_LEVEL) return max_of(s, bar);
  return std::min(max_of(s, bar), shield ? shield_max_for(level) : caps(level).hull_hp);
}

Refusal no_gain_reason(const ShipState& s, Bar bar) {
  return max_of(s, bar) - value_of(s, bar) < LEAST_GAIN ? Refusal::FULL : Refusal::CAP;
}

}  // namespace

// --- may it be used? --------------------------------------------------------------------------------

double supply_gain(const ShipState& s, Supply kind) {
  const SupplyRow& row = row_of(kind);
  const double room = max_of(s, row.bar) * row.cap_frac - value_of(s, row.bar);
  return room < LEAST_GAIN ? 0.0 : std::min(gain_base(s, row.bar) * row.gain_frac, room);
}

Refusal use_refusal(const ShipState& s, Supply kind) {
  if (!is_afloat(s)) return Refusal::DEAD;
  if (s.supplies[kind] <= 0) return Refusal::NOTHING_HELD;
  if (supply_gain(s, kind) <= 0.0) return no_gain_reason(s, row_of(kind).bar);
  return s.use_kind ? Refusal::BUSY : Refusal::NONE;
}

bool can_use_supply(const ShipState& s, Supply kind) { return use_refusal(s, kind) == Refusal::NONE; }

std::optional<Supply> best_supply(const ShipState& s, SupplyAction action) {
  for (const Supply kind : SUPPLY_ACTIONS[action]) {
    if (s.supplies[kind] > 0 && supply_gain(s, kind) > 0.0) return kind;
  }
  return std::nullopt;
}

Refusal action_refusal(const ShipState& s, SupplyAction action) {
  if (!is_afloat(s)) return Refusal::DEAD;
  if (best_supply(s, action)) return Refusal::NONE;  // also while another is in use: the ship changes over
  if (supplies_total(s, action) == 0) return Refusal::NOTHING_HELD;
  return no_gain_reason(s, row_of(SUPPLY_ACTIONS[action][0]).bar);
}

// --- a use ------------------------------------------------------------------------------------------

bool start_use(ShipState& s, Supply kind) {
  if (!can_use_supply(s, kind)) return false;
  s.use_kind = kind;
  s.use_t = 0.0;
  s.use_s = row_of(kind).use_s;
  return true;
}

std::optional<Supply> cancel_use(ShipState& s) {
  const std::optional<Supply> kind = s.use_kind;
  s.use_kind.reset();
  s.use_t = s.use_s = 0.0;
  return kind;
}

double use_progress(const ShipState& s) { return s.use_kind ? engine::clamp(s.use_t / s.use_s, 0.0, 1.0) : 0.0; }

SupplyUseResult tick_use(ShipState& s, double dt) {
  if (!s.use_kind) return {};
  const Supply kind = *s.use_kind;
  SupplyUseResult result{.kind = kind, .phase = UsePhase::CANCEL, .bar = row_of(kind).bar};
  if (!is_afloat(s)) {
    cancel_use(s);
    return result;
  }
  s.use_t += dt;
  if (s.use_t < s.use_s) return {};

  cancel_use(s);
  double& value = value_of(s, result.bar);
  result.old_value = value;
  if (can_use_supply(s, kind)) {  // the bar may have filled up meanwhile
    result.phase = UsePhase::DONE;
    result.gain = supply_gain(s, kind);
    value = std::min(value + result.gain, max_of(s, result.bar));
    --s.supplies[kind];
    ++s.supply_stats.used[kind];
    (result.bar == Bar::SHIELD ? s.supply_stats.shield_gained : s.supply_stats.hull_repaired) += result.gain;
  }
  result.new_value = value;
  s.last_use = result;
  return result;
}

// --- storm and rest ---------------------------------------------------------------------------------

bool storm_damage(ShipState& s, double dps, double dt) {
  if (!is_afloat(s) || dps <= 0.0 || dt <= 0.0) return false;
  const double damage = dps * dt;
  s.hull_hp = std::max(0.0, s.hull_hp - damage);

  // Everybody aboard loses the share of his full health that the hull loses of its maximum.
  const double share = damage / s.hull_max;
  const double floor = std::min(s.captain.hp, STORM_FRACTION.captain_floor);
  s.captain.hp = std::max(floor, s.captain.hp - share * STORM_FRACTION.captain_hp);
  for (Fighter& mate : s.crew) mate.hp = std::max(0.0, mate.hp - share * STORM_FRACTION.crew_hp);
  remove_dead_crew(s);
  return s.hull_hp <= 0.0;
}

void regen(ShipState& s, double dt, bool in_storm) {
  if (!is_afloat(s) || in_storm || s.combat_timer < REGEN.delay_s) return;
  for (int who = CAPTAIN; who < std::ssize(s.crew); ++who) {
    Fighter& f = fighter(s, who);
    const double full = who == CAPTAIN ? DECK.captain_hp : DECK.crew_hp;
    if (f.hp > 0.0 && f.hp < full) f.hp = std::min(full, f.hp + REGEN.hp_per_s * dt);
  }
}

}  // namespace kav::Rules
