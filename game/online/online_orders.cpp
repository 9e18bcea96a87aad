#include "game/online/online_orders.h"

#include "game/naval/kav_sim.h"

namespace kav {

using wire::ActionKind;

void OnlineOrders::steer(int throttle, double rudder) {
  _ship.throttle = throttle;  // as his own readouts show it
  _ship.rudder = rudder;
  _session.helm().helm = {throttle, rudder};
}

OrderRefusal OnlineOrders::cut(bool on) {
  _session.helm().held = on ? wire::HOLDS_CUT : 0;
  return on ? _here.cut_refusal() : OrderRefusal::NONE;
}

OrderRefusal OnlineOrders::fire(Side side, const Aim& aim) {
  const OrderRefusal refusal = _here.fire_refusal(side, aim);
  if (refusal != OrderRefusal::NONE) return refusal;
  wire::Action action{.kind = ActionKind::FIRE, .side = side};
  if (aim.ship && _sim.seats.is_known(*aim.ship)) {
    action.target = aim.ship->id();
  } else {
    action.aim = engine::flat(aim.point) - _ship.pos2();
  }
  return _session.act(action) ? OrderRefusal::NONE : OrderRefusal::NO_CONNECTION;
}

OrderRefusal OnlineOrders::harpoon(Ship* target) {
  if (target && !_sim.seats.is_known(*target)) target = nullptr;
  const OrderRefusal refusal = _here.harpoon_refusal(target);
  if (refusal != OrderRefusal::NONE) return refusal;
  return _session.act({.kind = ActionKind::HARPOON, .target = target->id()}) ? OrderRefusal::NONE
                                                                             : OrderRefusal::NO_CONNECTION;
}

// A supply in use is called off by the same order, whatever else stands against it.
Refusal OnlineOrders::use_supply(SupplyAction action) {
  const Refusal refusal = _ship.state.use_kind ? Refusal::NONE : _sim.action_refusal(_ship, action);
  if (refusal != Refusal::NONE) return refusal;
  const ActionKind kind = action == SupplyAction::SHIELD ? ActionKind::SHIELD : ActionKind::REPAIR;
  return _session.act({.kind = kind}) ? Refusal::NONE : Refusal::NO_CONNECTION;
}

}  // namespace kav
