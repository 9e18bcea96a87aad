// A canvas with all its controls: layers, the pointer, the focus, and one drawing of it all a frame.
//
// The canvas is 1920×1080 in its shorter direction and grows in the other, whatever the window's size; a window's
// pixels are `stretch()` to one of the canvas.
//
// A frame: handle() for each event, frame() once, then drawing().
#pragma once

#include "engine/show/ui/tween.h"
#include "engine/show/ui/widgets.h"

namespace engine {

class Ui {
 public:
  explicit Ui(std::shared_ptr<const Theme> theme = nullptr);

  Control& layer(int number);  // made when it is first asked for; higher ones lie in front
  void set_window(const Vec2& pixels);
  Vec2 size() const { return _root.size(); }  // canvas pixels
  double stretch() const { return _stretch; }
  Vec2 to_canvas(const Vec2& window_pixel) const { return window_pixel / static_cast<float>(_stretch); }
  Rect to_window(const Rect& on_canvas) const { return Transform2::scaled(Vec2(_stretch)).around(on_canvas); }
  Signal<> resized;

  // Keys for whoever has the focus, pointers for whoever lies there or holds the press, then keys that move the focus.
  // True: somebody used it.
  bool handle(const InputEvent& event);
  // The topmost control there that doesn't ignore the pointer. A finger means the nearest one that can be pressed: each
  // has as much room around its middle as a thumb needs.
  Control* at(const Vec2& canvas_point) const;
  Cursor cursor() const;

  // What the player used last. Only that shows what he is about to press: the mouse lights nothing while he uses keys,
  // and what has the focus shows only then.
  enum class Hand : std::uint8_t { NONE, POINTER, KEYS, PAD };  // NONE: nothing yet
  Hand hand() const { return _hand; }
  bool touch = false;  // the pointer is a finger: it hovers over nothing, and gives the focus to text fields alone
  float thumb = 0.0f;  // px of the canvas that it covers
  bool by_finger() const { return touch && _hand <= Hand::POINTER; }

  void frame(double dt);        // real seconds; deferred calls, tweens, frees, layout
  const CanvasList& drawing();  // repaints what asked for it; good until the next call
  Tweens tweens;                // by real time: they go on in a pause

  void defer(std::function<void()> call);                  // later in this frame
  void defer(Control& owner, std::function<void()> call);  // dropped when the owner has gone
  void restyle();      // shared styles have changed: lays out and repaints everything, once
  void arrange_now();  // for whoever must know places before the frame's end

  // Nothing moves but what never ends, and nothing is held down.
  bool is_still() const { return !tweens.running() && !_held && _held_key == Key::NONE; }

  double time() const { return _time; }  // seconds of its frames: the same for all that comes within one

  Control* focused() const { return _focused.get(); }
  TextField* writing() const;            // the field that the player writes in; none: he doesn't
  TextField* field_for_letters() const;  // where he would, if he pressed one; none: it means what keys mean
  void set_focus(Control* control);      // keys that are held by then mean nothing to it
  bool move_focus(Way way);
  Signal<> focus_wanted;  // by a key, while nothing has it: for whoever knows where it belongs
  Signal<Control*> focus_changed;
  Signal<Control&> hovered;  // the pointer has come to lie over it
  Signal<Control&> used;     // a button, just before it does what it is for

 private:
  friend class Control;
  struct Deferred {
    std::shared_ptr<const bool> owner_alive;  // none: nobody's
    std::function<void()> call;
  };
  struct View {  // how a control is seen through all above it, in window pixels
    Transform2 transform;
    Color tint;
    Rect seen;             // nothing shows outside
    bool clipped = false;  // because a control cuts it off, not only the window
  };

  void run_deferred();
  void draw(Control& control, const View& above);
  void draw_itself(Control& control, const View& view);

  struct Nearest {
    Control* control = nullptr;
    float away = INF;  // px
  };
  void find_nearest(Control& below, const Vec2& point, Nearest& nearest) const;
  Control* offer(Control* control, const InputEvent& event);
  bool press(const InputEvent& event);
  void leave_focus(const Control* pressed);
  bool release(const InputEvent& event);
  void let_go();  // the press counts for nothing
  bool move_pointer(const InputEvent& event);
  bool turn_wheel(const InputEvent& event);
  void hover(Control* control);

  void take_up(Hand hand);
  void give_focus(Control* control);
  void reveal_focus();
  bool press_key(const InputEvent& event);
  bool press_pad_key(Key key, bool down);
  void repeat_key(double dt);
  bool push_stick(const InputEvent& event);
  Control* next_focus(Way way) const;
  template <class T>
  void gather_focusable(const Control& below, std::vector<T*>& found) const;
  bool can_focus(const Control& control) const;
  void lose(const Control& gone);  // the player can't get at it any more, nor at what is below it

  Control _root{"Canvas"};
  std::vector<std::pair<int, Control*>> _layers;
  std::shared_ptr<const Theme> _theme;
  double _stretch = 1.0, _time = 0.0;

  Handle<> _focused, _hovered;
  Hand _hand = Hand::NONE;
  Handle<> _held;  // has the press
  Vec2 _pointer = NOWHERE, _pressed_at{0.0f};
  bool _reveals_focus = false;
  bool _dragging = false;       // it has taken the drag
  std::array<Key, 2> _stick{};  // what the pad's left stick presses, across and down
  Key _held_key = Key::NONE;    // pressed last, if it still is and the focus hasn't been put elsewhere meanwhile
  double _repeat_in = 0.0;      // s, of the pad; a keyboard repeats by itself

  std::vector<std::unique_ptr<Control>> _freed;  // in this frame
  std::vector<Handle<>> _resized;
  std::vector<Deferred> _deferred, _running;
  CanvasList _drawing;
};

}  // namespace engine
