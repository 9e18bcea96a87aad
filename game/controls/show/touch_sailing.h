// The two controls that sail a ship by touch: a lever for the sails and a wheel on a track for the rudder.
//
// Each is held by one finger at a time and reads its own place from the layout. Points are the canvas's.
#pragma once

#include "game/controls/show/haptics.h"
#include "game/controls/show/touch_layout.h"

namespace kav {

// Dragged from notch to notch, or tapped. Astern is more than the last notch: the finger has to pull on for a moment,
// so that nobody who only wants to stop sails backwards.
class SailsLever {
 public:
  SailsLever(const TouchLayout& layout, const Ship& ship, Input& input, Haptics& haptics)
      : _layout(layout), _ship(ship), _input(input), _haptics(haptics) {}

  void take(float y);
  void drag(float y);
  void tap(float y);
  void set_full();  // says why if that can't be
  void let_go() { _held = _dragged = false; }
  void frame(double dt);

  bool held() const { return _held; }
  bool dragged() const { return _dragged; }
  double since_refused() const { return _refused_s; }
  int stage() const { return _dragged ? _stage : _ship.throttle; }  // as Ship::throttle
  float handle_y() const { return _dragged ? _handle_y : notch(stage()); }
  float notch(int stage) const { return _layout.lever.notches[static_cast<std::size_t>(SPEEDS.max_throttle - stage)]; }

 private:
  int nearest(float y) const;
  int most() const;  // a crew that cuts lines has no hands for more
  void set(int stage, Buzz buzz);
  void refuse();

  const TouchLayout& _layout;
  const Ship& _ship;
  Input& _input;
  Haptics& _haptics;

  bool _held = false, _dragged = false;
  bool _from_stop = false;  // it was taken there: whoever pulls it down means astern
  bool _told = false;       // since it was taken: no more sails now
  double _refused_s = engine::INF;
  int _stage = 0;
  float _handle_y = 0.0f, _finger_y = 0.0f;
  double _pulled_s = 0.0;  // on, past STOP
};

// The farther the finger goes from where the wheel stands, the more rudder. Let go, the wheel glides home.
class HelmWheel {
 public:
  HelmWheel(const TouchLayout& layout, engine::Actions& actions) : _layout(layout), _actions(actions) {}

  void place();                                          // the layout is another one
  bool takes(const engine::Vec2& at, bool fixed) const;  // `fixed`: the wheel doesn't come to the finger
  void take(const engine::Vec2& at, bool fixed);
  void take_from(float x);  // at rest, by a finger that landed there
  void turn(float x);
  void let_go();
  void frame(double dt);

  bool held() const { return _held; }
  double rudder() const { return _rudder; }
  const engine::Vec2& center() const { return _center; }  // of the track
  float knob() const { return _knob; }                    // where the wheel stands on it, from its middle

 private:
  bool is_on_wheel(const engine::Vec2& at) const;
  void set_rudder(double rudder);

  const TouchLayout& _layout;
  engine::Actions& _actions;

  bool _held = false;
  float _from_x = 0.0f, _knob = 0.0f;
  double _rudder = 0.0;
  engine::Vec2 _center{0.0f}, _left_at{0.0f};
  double _home = 1.0;  // of the way there
};

}  // namespace kav
