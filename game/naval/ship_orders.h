// What a captain can do, whoever he is: a player at this machine, a seat of a server, a lesson. One form acts on a ship
// of a match here, another sends to the server that has the match.
//
// An order that can't be carried out changes nothing and is answered with the reason. An online client answers as far
// as it can see; the server has the last word.
#pragma once

#include <optional>

#include "engine/maths.h"
#include "game/rules/kav_rules.h"

namespace kav {

class Ship;

enum class OrderRefusal {
  NONE,
  BUSY,  // in a deck battle, or sunk
  NO_CANNONS,
  CANNONS_RELOADING,
  OUT_OF_ARC,
  IN_HARBOUR,  // no harpoons there
  NO_HARPOON,
  NO_TARGET,
  TARGET_BUSY,
  TARGET_FAR,
  TARGET_NOT_AHEAD,
  HARPOON_RELOADING,
  TARGET_A_LITTLE_FAR,
  NO_LINES,  // to cut
};

struct Aim {
  engine::Vec3 point{0.0f};
  Ship* ship = nullptr;  // that the captain means, if any
};

class ShipOrders {
 public:
  virtual ~ShipOrders() = default;

  virtual void steer(int throttle, double rudder) = 0;
  virtual OrderRefusal cut(bool on) = 0;
  // `shots`, when given, learns how many cannons fire.
  virtual OrderRefusal fire(Side side, const Aim& aim, int* shots = nullptr) = 0;
  virtual OrderRefusal harpoon(Ship* target) = 0;  // none: NO_TARGET
  virtual Refusal use_supply(SupplyAction action) = 0;
};

}  // namespace kav
