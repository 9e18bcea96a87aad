// The ships of a replica, as its server tells of them.

#include "game/naval/kav_sim.h"

namespace kav {
namespace {

constexpr double SAME_SHIELD = 0.001;

}  // namespace

void Sim::replica_tick(double match_time) {
  _match_time = match_time;
  _grid.rebuild(_alive);
  view.update();
}

void Sim::net_set_level(Ship& ship, int level, bool quiet) {
  ShipState& s = ship.state;
  const int old_level = s.level;
  if (level <= old_level) return;
  const double old_shield = s.shield, old_max = s.shield_max;
  s.level = level;
  s.hull_max = SHIP_LEVELS[level].hull_hp;
  s.shield_max = Rules::shield_max_for(level);
  s.shield = std::min(s.shield, s.shield_max);
  ship.refresh();
  if (quiet) return;
  if (s.shield_max != old_max) _events.shield_changed.emit(ship, old_shield);
  for (int reached = old_level + 1; reached <= level; ++reached) _events.leveled_up.emit(ship, reached);
}

void Sim::net_set_bars(Ship& ship, double hull, double shield, bool quiet) {
  ship.state.hull_hp = hull;
  const double old_shield = std::exchange(ship.state.shield, shield);
  if (!quiet && std::abs(shield - old_shield) > SAME_SHIELD) _events.shield_changed.emit(ship, old_shield);
}

void Sim::net_supply(Ship& ship, const SupplyUseResult& use) {
  ShipState& s = ship.state;
  if (use.phase == UsePhase::START) {
    s.use_kind = use.kind;
    s.use_t = 0.0;
    s.use_s = SUPPLIES[index_of(use.kind)].use_s;
  } else {
    s.use_kind.reset();
    s.last_use = use;
  }
  _events.supply_used.emit(ship, use);
}

}  // namespace kav
