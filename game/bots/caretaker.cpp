/*
 * Replaces the captain's own decisions with a few fixed duties. A hooked ship cuts the line and
 * lies abeam of the attacker; a free one mends its hull and makes for shelter. Either way it may
 * then return fire.
 */
#include "game/bots/caretaker.h"

#include "game/bots/storm_sense.h"

namespace kav::bots {

namespace {

constexpr double FIRE_BACK_S = 10.0;  // after the last hit
constexpr double MEND_BELOW = 0.35;   // share of the hull: the absent captain wants to find his supplies

}  // namespace

void Caretaker::sail(Brain& b, Ship* hooked_by) {
  // An empty licence and no wish to board, so nothing of an earlier hunt lingers in the brain.
  b.licence = {};
  b.boards = false;
  if (hooked_by) {
    b.activity = Activity::HARPOONED;
    b.target = hooked_by;
    _guild.combat.set_cutting(b.ship, true);
    _gunnery.lie_abeam(b, *hooked_by);
  } else {
    mend(b.ship);
    stay_safe(b);
  }
  answer_fire(b);
}

void Caretaker::stay_safe(Brain& b) {
  if (!_guild.storm.enabled()) {
    b.activity = Activity::WANDER;
    return _helm.heave_to(b);
  }
  b.activity = Activity::ROTATE;
  // Full throttle unless the ship is both within the next circle and out of the present storm.
  const bool safe = !is_outside_next(_guild, b.ship.pos2()) && !_guild.storm.is_inside_storm(b.ship.pos2());
  _helm.take_shelter(b, safe ? 1 : 3);
}

void Caretaker::mend(Ship& ship) {
  if (ship.state.use_kind || hull_share(ship) >= MEND_BELOW || _guild.sim.is_in_storm(ship)) return;
  // Tries the big kit first and stops at the first one accepted.
  for (const Supply kit : {Supply::REPAIR_BIG, Supply::REPAIR_SMALL}) {
    if (_guild.sim.use_supply(ship, kit, true) == Refusal::NONE) return;
  }
}

void Caretaker::answer_fire(const Brain& b) {
  if (b.attacker && b.attacker->afloat() && _guild.now - b.hit_at <= FIRE_BACK_S) _gunnery.fire_at(b, *b.attacker);
}

}  // namespace kav::bots
