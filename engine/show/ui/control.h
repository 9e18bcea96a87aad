// What everything on a canvas is made of: a tree of rectangles that find their places, draw themselves and hear what
// the player does with them.
//
// A control costs nothing while nothing changes. Layout runs only where something asked for it (`rearrange`), once a
// frame and from the top down. Drawing runs after `repaint`, and what was drawn is kept until the next. Moving, fading,
// turning or scaling a control redraws nothing.
//
// Places and sizes are whole pixels of the window, so that edges are sharp.
//
// Least sizes are right at once: whoever changes a text can place by `min_size` in the next line, and a control that no
// container places has its new `size` already. Those inside it follow with the frame's layout.
//
// A parent owns its children. A control may free itself or any other at any time, also from its own signals: `free`
// takes it out of the tree at once and destroys it at the end of the frame. Keep a `Handle` to what may go before you
// do.
#pragma once

#include "engine/show/canvas.h"
#include "engine/show/display.h"
#include "engine/signal.h"

namespace engine {

class Control;
class Ui;
struct Theme;

// Refers to a control that may go: then, and once it has been told to go, it reads as null.
template <class T = Control>
class Handle {
 public:
  Handle() = default;
  Handle(T& control) : _alive(control.alive()), _control(&control) {}
  T* get() const { return _alive && *_alive ? _control : nullptr; }
  T* operator->() const { return get(); }
  explicit operator bool() const { return get() != nullptr; }

 private:
  std::shared_ptr<const bool> _alive;
  T* _control = nullptr;
};

// How a control lies in the room that its container gives it.
enum class Lie : std::uint8_t { FILL, START, CENTER, END };
// IGNORE: the pointer goes through to what lies behind. STOP: whatever it does here is meant for this control. PASS:
// what this one has no use for is offered to those around it; so the wheel on a button moves its list, and so does a
// drag.
enum class Pointer : std::uint8_t { IGNORE, PASS, STOP };
enum class Focus : std::uint8_t { NONE, CLICK, ALL };
enum class Way : std::uint8_t { LEFT, RIGHT, UP, DOWN, NEXT, PREVIOUS };

class Control {
 public:
  explicit Control(std::string control_name = {});
  virtual ~Control();
  Control(const Control&) = delete;
  Control& operator=(const Control&) = delete;

  const std::string name;  // may repeat and hold any text

  // --- the tree: later children lie in front --------------------------------------------------------------
  template <class T, class... Args>
  T& make(Args&&... args) {
    return add(std::make_unique<T>(std::forward<Args>(args)...));
  }
  template <class T>
  T& add(std::unique_ptr<T> child, int index = -1) {  // −1: in front
    T& added = *child;
    insert(std::move(child), index);
    return added;
  }
  std::unique_ptr<Control> take();  // out of its parent, to be added elsewhere
  void free();                      // outside a Ui at once
  void clear();                     // frees all children
  void move_to(int index);          // among its siblings; −1: in front
  int index() const;
  Control* parent() const { return _parent; }
  Ui* ui() const { return _ui; }  // none while it belongs to none
  const std::vector<std::unique_ptr<Control>>& children() const { return _children; }
  bool holds(const Control& other) const;  // it is the other one, or above it
  // The first of that name (and type) below it.
  template <class T = Control>
  T* find(std::string_view child_name) const {
    for (const auto& child : _children) {
      if (T* same = child->name == child_name ? dynamic_cast<T*>(child.get()) : nullptr) return same;
      if (T* below = child->find<T>(child_name)) return below;
    }
    return nullptr;
  }

  // --- its place ------------------------------------------------------------------------------------------
  // Outside containers each edge lies at a share of the parent's size (0 to 1) plus an offset. A box that is smaller
  // than its least size grows, to the right and down unless `set_grow` says otherwise (−1 left or up, 0 both ways).
  void set_anchors(const Sides& shares, const Sides& offsets);
  void set_offsets(const Sides& offsets) { set_anchors(_anchors, offsets); }
  void fill_parent(const Sides& margins = {});                          // less the margins
  void place(const Vec2& pos, const Vec2& size = Vec2(0.0f));           // from the parent's top left corner
  void place_at(const Vec2& share, const Vec2& pos, const Vec2& size);  // `pos` from a point of the parent
  void set_pos(const Vec2& pos);                                        // moves the offsets
  void set_size(const Vec2& size);                                      // moves the right and bottom offsets
  const Sides& anchors() const { return _anchors; }
  const Sides& offsets() const { return _offsets; }
  void set_grow(const Vec2& directions);

  // In a container: how it lies in its room. The room that the others leave is shared among those that expand, by these
  // weights; 0 takes no more than its least size.
  void set_lie(Lie across, Lie down);
  void set_expand(double across, double down);
  Lie lie_x() const { return _lie_x; }
  Lie lie_y() const { return _lie_y; }
  const Vec2& expand() const { return _expand; }
  void set_free_standing(bool on);  // a container leaves it where its anchors say, and gives it no room
  bool takes_room() const { return _visible && !_free_standing; }

  void set_min_size(const Vec2& size);  // by hand; its content may ask for more
  // The least that it can do with, content included. What wraps is as high as `width` makes it, or its own least width
  // where that is more.
  Vec2 min_size(double width = 0.0) const;
  void rearrange();  // its least size or the places of its children may have changed

  Vec2 pos() const { return _rect.pos; }
  Vec2 size() const { return _rect.size; }
  const Rect& rect() const { return _rect; }  // in the parent
  Transform2 on_canvas() const;               // from its own pixels to the canvas's
  Rect canvas_rect() const;                   // around it, on the canvas
  Vec2 to_local(const Vec2& canvas_point) const { return on_canvas().inverse() * canvas_point; }

  // --- its looks: none of these lays out or redraws anything ------------------------------------------------
  void set_visible(bool on);
  bool visible() const { return _visible; }
  bool shown() const;   // it and all above it, in a Ui
  Color modulate;       // with its children; factors above 1 are fine
  Color self_modulate;  // its own drawing alone
  Vec2 scale{1.0f};     // about the pivot…
  double turn = 0.0;    // …clockwise
  Vec2 pivot{0.5f};     // as a share of its size
  Vec2 shift{0.0f};     // px, on top of its place: for motion
  bool behind = false;  // drawn before its parent's own drawing
  bool clips = false;   // its children are cut off at its edges…
  Sides bleed;          // …and these farther out

  void repaint() { _needs_paint = true; }
  // Draws in place of draw(), for a control that needs no class of its own.
  std::function<void(Control&, Canvas&)> painter;

  // --- the player -------------------------------------------------------------------------------------------
  Pointer pointer = Pointer::IGNORE;
  Focus focus_mode = Focus::NONE;
  // Where that way leads from it and all inside: to the first that can. Else the places of controls decide.
  void set_neighbour(Way way, Control& to) { _neighbours[way] = to; }
  bool is_strip = false;  // of tabs: up and down lead to the next line from any of them
  bool hand_cursor = false;
  virtual Rect grip() const { return {}; }  // what of it can be pressed, in its own pixels; without area: nothing
  void set_interactive(bool on);            // false: no pointer and no focus for it and all below
  void grab_focus();                        // not by finger
  bool has_focus() const;
  bool shows_focus() const;  // not while the player uses a pointer
  bool hovered() const;      // the pointer is here, and nothing that heeds it lies over it

  // None is emitted while controls are laid out or drawn.
  Signal<> resized;
  Signal<bool> visibility_changed;  // shown or not, whichever control above caused it
  Signal<bool> focus_changed;
  Signal<bool> hover_changed;

  // --- whole subtrees ---------------------------------------------------------------------------------------
  void set_theme(std::shared_ptr<const Theme> theme);  // for it and all below
  const Theme& theme() const;
  std::shared_ptr<const bool> alive() const { return _alive; }  // for Handle

 protected:
  virtual Vec2 content_size() const { return Vec2(0.0f); }  // the least that its content needs
  // For what wraps, and so is the higher the less width it has.
  virtual bool wraps() const { return false; }
  virtual double content_height(double /*width*/) const { return content_size().y; }
  virtual void draw(Canvas& /*canvas*/) {}
  // What the pointer does here, or a key while it has the focus; positions are local. True: it was of use. Whoever has
  // use for a press hears of its release, too, wherever that comes; a `cancelled` one counts for nothing.
  virtual bool input(const InputEvent& /*event*/) { return false; }
  // A press on it, or on something inside, has moved so far: does it want the drag for itself? Motion comes to nobody
  // else.
  virtual bool takes_drag(const Vec2& /*by*/) const { return false; }
  virtual void reveal(const Control& /*below*/) {}  // the focus went there
  virtual void pressed_elsewhere() {}               // while it had the focus
  virtual void noticed() { repaint(); }             // pointer or focus has come or gone

 private:
  friend class Container;
  friend class Ui;
  void insert(std::unique_ptr<Control> child, int index);
  void renew(Ui* tree);  // all that it took from its tree, theme and styles may be another
  void die();
  bool in_container() const { return _parent && _parent->_is_container && !_free_standing; }
  void find_place();
  void set_rect(const Rect& window_pixels);
  double stretch() const;  // window pixels to one of the canvas
  void ask_for_layout();
  bool measures_anew();
  void layout();
  virtual void arrange() {}
  Transform2 in_parent() const;
  Control* at(const Vec2& point_of_parent) const;  // the topmost that heeds the pointer, of it and all below
  Control* around() const;                         // who is offered next what the pointer does here
  void gather_listeners(std::vector<Handle<>>& listeners);

  Control* _parent = nullptr;
  Ui* _ui = nullptr;
  std::vector<std::unique_ptr<Control>> _children;
  const std::shared_ptr<bool> _alive = std::make_shared<bool>(true);
  std::shared_ptr<const Theme> _theme;

  Sides _anchors, _offsets;
  Vec2 _grow{1.0f};
  Lie _lie_x = Lie::FILL, _lie_y = Lie::FILL;
  Vec2 _expand{0.0f};
  Vec2 _min_size{0.0f};
  Rect _rect;
  // Its least size, once somebody has asked for it; for what wraps also the height at the width asked for last.
  struct Measured {
    Vec2 size{0.0f};
    bool wraps = false;
    double width = -1.0, height = 0.0;
  };
  mutable std::optional<Measured> _measured;
  ByKind<Way, Handle<>> _neighbours;
  bool _is_container = false, _free_standing = false;
  bool _visible = true, _interactive = true;
  bool _needs_layout = true, _child_needs_layout = false, _needs_paint = true;

  Canvas _canvas;  // as it was last drawn
  Rect _drawn;     // around that
};

}  // namespace engine
