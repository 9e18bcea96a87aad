// The ships of a replica, as its server tells of them.

#include "game/naval/kav_sim.h"

namespace kav {
namespace {

// Shield differences up to this count as none: 50.0004 after 50 is no change.
constexpr double SAME_SHIELD = 0.001;

}  // namespace

// Works on the places already set, without sailing, collisions or damage.
void Sim::replica_tick(double match_time) {
  _match_time = match_time;
  _grid.rebuild(_alive);
  view.update();
}

void Sim::net_place(Ship& ship, const engine::Vec2& pos, double yaw, double way, const engine::Vec2& drift) {
  ship.apply_net_pose(pos, yaw, way, drift);
  keep_off_islands(ship);
}

void Sim::net_set_ship(Ship& ship, int level, double hull, double shield, bool is_news) {
  ShipState& s = ship.state;
  // Read before raise_level(), which may replace the maximum. A new maximum alone counts as a
  // change: 50 of 100 becoming 50 of 150 is told.
  const double old_shield = s.shield, old_max = s.shield_max;
  raise_level(ship, level);
  s.hull_hp = hull;
  s.shield = shield;
  const bool has_changed = s.shield_max != old_max || std::abs(shield - old_shield) > SAME_SHIELD;
  if (is_news && has_changed) _events.shield_changed.emit(ship, old_shield);
}

void Sim::net_level(Ship& ship, int level) {
  raise_level(ship, level);  // unless a snapshot already has
  // Told even if the level already stood, because net_set_ship() raises it without this event.
  _events.leveled_up.emit(ship, level);
}

void Sim::raise_level(Ship& ship, int level) {
  ShipState& s = ship.state;
  // Levels only rise here; an older or equal one is ignored.
  if (level <= s.level) return;
  s.level = level;
  s.hull_max = Rules::caps(level).hull_hp;
  s.shield_max = Rules::shield_max_for(level);
  ship.refresh();
}

void Sim::net_supply(Ship& ship, const SupplyUseResult& use) {
  ShipState& s = ship.state;
  if (use.phase == UsePhase::START) {
    s.use_kind = use.kind;
    s.use_t = 0.0;
    s.use_s = SUPPLIES[use.kind].use_s;
  } else {
    // Whatever isn't a start ends the use and is kept as the last one.
    s.use_kind.reset();
    s.last_use = use;
  }
  _events.supply_used.emit(ship, use);
}

}  // namespace kav
