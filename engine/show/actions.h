// What a player can do, apart from the keys, buttons and sticks that do it.
//
// A program has one set of actions, named by an enum of its own. It hands every event to them before anybody
// else sees it, so that all the others can ask what the event meant and how far an action is pressed now.
#pragma once

#include <string>
#include <variant>
#include <vector>

#include "engine/show/display.h"

namespace engine {

// A stick pushed one way, or a trigger.
struct HalfAxis {
  PadAxis axis = PadAxis::LEFT_X;
  int direction = 1;
  bool straight = false;  // only out of the stick's middle, not when it is rolled there

  bool operator==(const HalfAxis&) const = default;
};
using Binding = std::variant<Key, MouseButton, PadButton, HalfAxis>;  // keys without modifiers; any pad

class Action {
 public:
  Action(std::string name, double deadzone, std::vector<Binding> bindings);

  const std::string& name() const { return _name; }
  double deadzone() const { return _deadzone; }

  bool pressed() const { return strength() > 0.0; }
  double strength() const;                             // 0 in the deadzone, from there rising to 1
  double raw_strength() const;                         // as the device tells it
  bool went_down() const { return _went_down; }        // in this frame
  bool pressed_by_event() const { return _by_event; }  // by the one handled last

  // From code, for a device that no binding names: it holds until the next call, and 0 lets go. Whoever does so while
  // an event is handled makes that one press it.
  void press(double strength = 1.0);
  void release();  // whatever presses it, until that is pressed anew

  void next_frame() { _went_down = false; }
  void handle(const InputEvent& event);

 private:
  struct Input {
    Binding binding;
    double push = 0.0;  // 0 to 1
    bool down = false;  // a stick has to come back before it can press again
  };
  double push() const;  // of the input that is pushed farthest

  std::string _name;
  double _deadzone;
  std::vector<Input> _inputs;
  double _from_code = 0.0;
  bool _went_down = false, _by_event = false;
};

class Actions {
 public:
  explicit Actions(std::vector<Action> actions) : _actions(std::move(actions)) {}  // in the order of the enum

  template <class Kind>
  Action& operator[](Kind kind) {
    return _actions[static_cast<std::size_t>(kind)];
  }
  template <class Kind>
  const Action& operator[](Kind kind) const {
    return _actions[static_cast<std::size_t>(kind)];
  }

  void next_frame();  // before the frame's events
  void handle(const InputEvent& event);
  void release();

 private:
  std::vector<Action> _actions;
};

// Four actions as one stick, x to the right and y down, at most 1 long. Its deadzone is a circle.
Vec2 stick(const Action& left, const Action& right, const Action& up, const Action& down);

}  // namespace engine
