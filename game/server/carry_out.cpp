#include "game/server/carry_out.h"

#include "game/naval/ship_orders.h"
#include "game/net/net_config.h"

namespace kav {

bool carry_out(const wire::Action& action, Match& match, Ship& ship) {
  const auto is_done = [](Refusal refusal) { return refusal == Refusal::NONE || refusal == Refusal::CANCELLED; };
  DirectOrders orders(match.sim, match.combat, ship, {.degrees = NET.harpoon_tol_deg, .metres = NET.harpoon_tol_m});
  Ship* target = match.sim.ship_by_id(action.target);
  if (target && (target == &ship || !target->afloat())) target = nullptr;
  switch (action.kind) {
    case wire::ActionKind::FIRE: {
      if (!target && !action.aim) return false;
      const engine::Vec2 point = action.aim ? ship.pos2() + *action.aim : target->pos2();
      return orders.fire(action.side, {engine::on_sea(point), target}) == OrderRefusal::NONE;
    }
    case wire::ActionKind::HARPOON:
      return orders.harpoon(target) == OrderRefusal::NONE;
    case wire::ActionKind::SHIELD:
      return is_done(orders.use_supply(SupplyAction::SHIELD));
    case wire::ActionKind::REPAIR:
      return is_done(orders.use_supply(SupplyAction::REPAIR));
  }
  return false;
}

}  // namespace kav
