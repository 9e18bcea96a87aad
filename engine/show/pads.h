// All gamepads of the machine as the one that a player knows.
//
// Whoever pushes a stick or a trigger farthest has it: another pad may lie on the table and tremble. And a stick has
// left its middle one way, however it is rolled from there.
#pragma once

#include <array>
#include <map>

#include "engine/show/display.h"

namespace engine {

class Pads {
 public:
  void join(InputEvent& event);  // each of the machine's events, before anybody else sees it

 private:
  struct Stick {
    Vec2 at{0.0f};
    std::optional<int> way;  // across or down, out of the middle; none: it is there
  };
  std::map<int, std::array<float, 6>> _pushed;  // by pad and axis
  std::array<Stick, 2> _sticks;
};

}  // namespace engine
