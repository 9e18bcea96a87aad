// The player's thumbs: which control each finger holds, and what it does there.
//
// A finger belongs to what it lands on until it leaves. What it means goes the way of every other device: it presses
// actions, of which Input makes orders. Between the controls lies the sea, where fingers turn and zoom the view and a
// tap picks a ship. What else lies in front of the world and heeds the pointer is clicked by a tap, and a drag across
// it turns the view.
//
// A touch that the system takes away, for a call or a gesture of its own, ends and does nothing.
#pragma once

#include "engine/show/ui/ui.h"
#include "game/controls/show/touch_sailing.h"

namespace kav {

class Touch : public engine::Listener {
 public:
  // What fingers touch of the world.
  struct World {
    const engine::CameraView& view;
    std::function<Ship*(const engine::Vec2& canvas_point, double pad_px)> ship_at;  // drawn there, or nearly
  };

  Touch(const Match& match, Camera& camera, Input& input, engine::Actions& actions, engine::Ui& ui, Haptics& haptics,
        World world);
  void listen(MatchEvents& events);

  void set(TouchLayout layout, const TouchSettings& settings);
  void set_active(bool on);                      // he plays by touch
  void set_enabled(bool on);                     // and may do something now. If not, nothing is held any more
  void handle(const engine::InputEvent& event);  // a click may end the match, and so this
  void frame(double dt, bool chart_open);
  void cut() { toggle(Action::CUT, false); }  // or stop it
  void flee() { _lever.set_full(); }

  // --- for whoever draws the controls
  const TouchLayout& layout() const { return _layout; }
  const TouchSettings& settings() const { return _settings; }
  const SailsLever& lever() const { return _lever; }
  const HelmWheel& helm() const { return _helm; }
  double seen(TouchPart part) const { return _seen[index_of(part)]; }  // 0 to 1; for what can't be used now, 0
  bool holds(TouchPart part) const;                                    // with a finger
  double since_refused(TouchPart button) const { return _now - _refused_at[index_of(button)]; }

 private:
  enum class State { OFF, DONE, CHART, BOARDING, HARPOONED, SPY, SAILING };
  enum class On { CONTROL, SEA, READOUT, NOTHING };
  struct Finger {
    int id = 0;
    On on = On::NOTHING;
    TouchPart part = TouchPart::FIRE;
    engine::Vec2 from{0.0f}, at{0.0f};
    double since = 0.0;
    double moved_pt = 0.0;  // the farthest that it was from where it began

    bool holds(TouchPart control) const { return on == On::CONTROL && part == control; }
  };

  void land(int id, const engine::Vec2& at);
  void move(Finger& finger, const engine::Vec2& at);
  void lift(const Finger& finger);    // what it means to have touched a control so
  void let_go(const Finger& finger);  // of what it held
  void release_all();

  bool can_touch(TouchPart part) const;
  std::optional<TouchPart> control_at(const engine::Vec2& at) const;
  bool is_on(TouchPart button, const engine::Vec2& at) const;
  void press(const Finger& finger);
  void slide(Finger& finger);  // on a control
  void tap(Action action);
  void toggle(Action action, bool while_held);
  void refuse(TouchPart part);

  void begin_look(Finger& finger);
  void look(const Finger& finger, const engine::Vec2& by);
  double look_speed() const;
  double measure_pinch() const;
  void tap_sea(const Finger& finger);

  void on_harpooned(const Harpooned& news);
  void apply_to_camera();
  State state_now(bool chart_open) const;
  bool is_wanted(TouchPart part) const;
  void fade(double dt);
  void look_for_ships();
  void help_aim();
  void lock_next();
  bool can_lock(const Ship& ship) const;

  const Match& _match;
  const Ship& _player;
  Camera& _camera;
  Input& _input;
  engine::Actions& _actions;
  engine::Ui& _ui;
  Haptics& _haptics;
  const World _world;

  TouchLayout _layout;
  TouchSettings _settings;
  SailsLever _lever;
  HelmWheel _helm;

  bool _active = false, _enabled = false;
  State _state = State::OFF;
  double _now = 0.0;  // seconds
  std::array<double, TOUCH_PARTS> _seen{};
  std::array<double, TOUCH_BUTTONS> _refused_at;
  engine::FixedList<Finger, 5> _fingers;  // as they landed
  double _pinch_pt = -1.0;                // between the two that zoom
  double _fire_at = -engine::INF;         // when he pressed that last
  struct {
    double at = -engine::INF;
    engine::Vec2 pos{0.0f};
  } _sea_tap;               // the last that did nothing
  double _scan_s = 0.0;     // since it looked for ships
  bool _lock_near = false;  // there is a ship to lock
};

}  // namespace kav
