// The orders of a captain whose match runs on a server. He hears at once what stands against one, as far as can be seen
// from here; what is sent may still be refused there.
#pragma once

#include "game/naval/ship_orders.h"
#include "game/online/client_session.h"

namespace kav {

class OnlineOrders final : public ShipOrders {
 public:
  OnlineOrders(Sim& sim, Combat& combat, Ship& ship, ClientSession& session)
      : _sim(sim), _ship(ship), _session(session), _here(sim, combat, ship) {}

  void steer(int throttle, double rudder) override;
  OrderRefusal cut(bool on) override;
  OrderRefusal fire(Side side, const Aim& aim) override;
  OrderRefusal harpoon(Ship* target) override;
  Refusal use_supply(SupplyAction action) override;

 private:
  Sim& _sim;
  Ship& _ship;
  ClientSession& _session;
  const DirectOrders _here;  // says what stands against an order
};

}  // namespace kav
