#include "game/naval/ship_orders.h"

#include "game/naval/kav_sim.h"

namespace kav {
namespace {

// From centre to centre, beyond the harpoon's range. Its reach is measured from the launcher to the other hull.
constexpr double FAR_M = 12.0;

}  // namespace

void DirectOrders::steer(int throttle, double rudder) {
  _ship.throttle = throttle;
  _ship.rudder = rudder;
}

OrderRefusal DirectOrders::cut(bool on) {
  _combat.set_cutting(_ship, on);
  return on ? cut_refusal() : OrderRefusal::NONE;
}

OrderRefusal DirectOrders::cut_refusal() const {
  if (!_combat.held(_ship)) return OrderRefusal::NO_LINES;
  return _ship.can_act() ? OrderRefusal::NONE : OrderRefusal::BUSY;
}

OrderRefusal DirectOrders::fire(Side side, const Aim& aim) {
  const OrderRefusal refusal = fire_refusal(side, aim);
  if (refusal == OrderRefusal::NONE) _combat.fire_broadside(_ship, side, aim.point, aim.ship);
  return refusal;
}

OrderRefusal DirectOrders::fire_refusal(Side side, const Aim& aim) const {
  if (!_ship.can_act()) return OrderRefusal::BUSY;
  if (_ship.state.cannons(side).empty()) return OrderRefusal::NO_CANNONS;
  if (Rules::loaded_cannons(_ship.state, side) == 0) return OrderRefusal::CANNONS_RELOADING;
  const engine::Vec2 point = aim.ship ? aim.ship->pos2() : engine::flat(aim.point);
  return _combat.can_fire(_ship, side, point) ? OrderRefusal::NONE : OrderRefusal::OUT_OF_ARC;
}

OrderRefusal DirectOrders::harpoon(Ship* target) {
  const OrderRefusal refusal = harpoon_refusal(target);
  if (refusal == OrderRefusal::NONE) _combat.fire_harpoon(_ship, *target, _tolerance);
  return refusal;
}

OrderRefusal DirectOrders::harpoon_refusal(const Ship* target) const {
  if (_sim.is_lobby()) return OrderRefusal::IN_HARBOUR;
  if (!_ship.can_act()) return OrderRefusal::BUSY;
  if (_ship.state.harpoons.empty()) return OrderRefusal::NO_HARPOON;
  if (!target) return _combat.harpoon_ready(_ship) ? OrderRefusal::NO_TARGET : OrderRefusal::HARPOON_RELOADING;
  if (_combat.can_harpoon(_ship, *target, _tolerance)) return OrderRefusal::NONE;

  const Harpoon& rules = Rules::harpoon();
  if (target->guard.no_hook) return OrderRefusal::TARGET_SPARED;
  if (!target->can_act()) return OrderRefusal::TARGET_BUSY;
  if (engine::distance(target->pos2(), _ship.pos2()) > rules.range + FAR_M) return OrderRefusal::TARGET_FAR;
  if (_ship.off_bow(target->pos2()) > engine::radians(rules.bow_arc_deg)) return OrderRefusal::TARGET_NOT_AHEAD;
  if (!_combat.harpoon_ready(_ship)) return OrderRefusal::HARPOON_RELOADING;
  return OrderRefusal::TARGET_OUT_OF_REACH;
}

Refusal DirectOrders::use_supply(SupplyAction action) { return _sim.use_supply(_ship, action); }

}  // namespace kav
