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

class Ui : public Listener {
 public:
  explicit Ui(std::shared_ptr<const Theme> theme = nullptr);
  ~Ui();

  Control& layer(int number);  // made when it is first asked for; higher ones lie in front
  void set_window(const Vec2& pixels);
  Vec2 size() const { return _size; }  // canvas pixels
  double stretch() const { return _stretch; }
  Vec2 to_canvas(const Vec2& window_pixel) const;
  Signal<> resized;

  // Keys for whoever has the focus, pointers for whoever lies there or holds the press, then keys that move the focus.
  // True: somebody used it.
  bool handle(const InputEvent& event);
  bool is_over_control(const Vec2& on_canvas) const;  // one that takes the pointer

  void frame(double dt);        // real seconds: tweens, deferred calls, frees, layout
  const CanvasList& drawing();  // repaints what asked for it; good until the next call
  Tweens tweens;                // by real time: they go on in a pause

  void defer(std::function<void()> call);                  // later in this frame
  void defer(Control& owner, std::function<void()> call);  // dropped when the owner has gone
  void restyle();      // shared styles have changed: lays out and repaints everything, once
  void arrange_now();  // for whoever must know sizes before the frame's end

  Control* focused() const { return _focused.get(); }
  void move_focus(Way way);
  Signal<Control*> focus_changed;
  bool touch = false;  // nothing takes the focus, nothing hovers

 private:
  friend class Control;
  Control _root{"Canvas"};
  std::vector<std::pair<int, Control*>> _layers;
  std::shared_ptr<const Theme> _theme;
  Vec2 _size{1920.0f, 1080.0f};
  double _stretch = 1.0;
  Handle<> _focused, _hovered, _held;
  std::vector<std::unique_ptr<Control>> _freed;
  std::vector<std::pair<std::weak_ptr<bool>, std::function<void()>>> _deferred;
  CanvasList _drawing;
};

}  // namespace engine
