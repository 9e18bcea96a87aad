// What a captain can do, whoever he is: a player at this machine, a seat of a server, a lesson. One form acts on a ship
// of a match here, another sends to the server that has the match.
//
// An order that can't be carried out changes nothing and is answered with the reason. An online client answers as far
// as it can see; the server has the last word.
#pragma once

#include "game/naval/kav_combat.h"

namespace kav {

enum class OrderRefusal {
  NONE,
  BUSY,  // sunk, or in a deck battle
  NO_CANNONS,
  CANNONS_RELOADING,
  OUT_OF_ARC,
  IN_HARBOUR,  // no harpoons there
  NO_HARPOON,
  NO_TARGET,
  TARGET_SPARED,  // by a lesson
  TARGET_BUSY,
  TARGET_FAR,  // wherever the bow points
  TARGET_NOT_AHEAD,
  HARPOON_RELOADING,
  TARGET_OUT_OF_REACH,  // by a little
  NO_LINES,             // to cut
  NO_CONNECTION,        // to the server that would carry it out
};

struct Aim {
  engine::Vec3 point{0.0f};
  Ship* ship = nullptr;  // afloat, that the captain means; none: he means the point
};

class ShipOrders {
 public:
  virtual ~ShipOrders() = default;

  virtual void steer(int throttle, double rudder) = 0;       // as in Ship
  virtual OrderRefusal cut(bool on) = 0;                     // harpoon lines on the ship; holds until it is called off
  virtual OrderRefusal fire(Side side, const Aim& aim) = 0;  // every loaded cannon
  virtual OrderRefusal harpoon(Ship* target) = 0;            // none: what stands against any shot, or NO_TARGET
  virtual Refusal use_supply(SupplyAction action) = 0;       // as in Sim
};

// Acts at once on a ship of a match that runs here.
class DirectOrders final : public ShipOrders {
 public:
  DirectOrders(Sim& sim, Combat& combat, Ship& ship, HarpoonTolerance tolerance = {})
      : _sim(sim), _combat(combat), _ship(ship), _tolerance(tolerance) {}

  void steer(int throttle, double rudder) override;
  OrderRefusal cut(bool on) override;
  OrderRefusal fire(Side side, const Aim& aim) override;
  OrderRefusal harpoon(Ship* target) override;
  Refusal use_supply(SupplyAction action) override;

  // What stands against an order now.
  OrderRefusal fire_refusal(Side side, const Aim& aim) const;
  OrderRefusal harpoon_refusal(const Ship* target) const;
  OrderRefusal cut_refusal() const;

 private:
  Sim& _sim;
  Combat& _combat;
  Ship& _ship;
  const HarpoonTolerance _tolerance;
};

}  // namespace kav
