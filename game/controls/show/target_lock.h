// A ship that the player keeps in view. He loses it with either ship, when it goes into a deck battle or out of
// sight, and when it has been out of reach for a while.
#pragma once

#include "engine/maths.h"

namespace kav {

class Ship;
class Viewpoint;

class TargetLock {
 public:
  Ship* ship() const { return _ship; }
  void set(Ship* ship);

  // Returns whether the lock may stay as it is. The distance is that from the player's own ship, infinite for none.
  bool frame(const Ship& own, double distance, const Viewpoint& view, double dt);
  double rise_deg() const { return _rise_deg; }  // by which the camera stands higher, to see over the own ship

 private:
  Ship* _ship = nullptr;
  double _far_s = 0.0;  // out of reach
  double _rise_deg = 0.0;
};

}  // namespace kav
