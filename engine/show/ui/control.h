// What everything on a canvas is made of: a tree of rectangles that find their places, draw themselves and hear what
// the player does with them.
//
// A control costs nothing while nothing changes. Layout runs only where something asked for it (`rearrange`), once a
// frame and from the top down. Drawing runs after `repaint`, and what was drawn is kept until the next. Moving, fading
// or scaling a control redraws nothing.
//
// A parent owns its children. A control may free itself or any other at any time, also from its own signals: `free`
// hides it at once and destroys it at the end of the frame. Keep a `Handle` to what may go before you do.
#pragma once

#include <any>
#include <typeindex>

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
  Handle(T& control) : _token(control.token()), _control(&control) {}
  T* get() const {
    const std::shared_ptr<bool> alive = _token.lock();
    return alive && *alive ? _control : nullptr;
  }
  T* operator->() const { return get(); }
  explicit operator bool() const { return get() != nullptr; }

 private:
  std::weak_ptr<bool> _token;  // false once the control or one above it was told to go
  T* _control = nullptr;
};

// How a control lies in the room that its container gives it.
enum class Lie : std::uint8_t { FILL, START, CENTER, END };
// STOP: takes what the pointer does here. PASS: takes it and lets those above have it too, so that a drag on a button
// scrolls its list. IGNORE: the pointer goes through.
enum class Pointer : std::uint8_t { STOP, PASS, IGNORE };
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
    return static_cast<T&>(add(std::make_unique<T>(std::forward<Args>(args)...)));
  }
  Control& add(std::unique_ptr<Control> child, int index = -1);  // −1: in front
  template <class T>
  T& add(std::unique_ptr<T> child, int index = -1) {
    return static_cast<T&>(add(std::unique_ptr<Control>(std::move(child)), index));
  }
  std::unique_ptr<Control> take();  // out of its parent, to be added elsewhere
  void free();
  void clear();  // frees all children
  void move_to(int index);
  int index() const;
  Control* parent() const { return _parent; }
  Ui* ui() const { return _ui; }  // none while it belongs to none
  const std::vector<std::unique_ptr<Control>>& children() const { return _children; }
  Control* find(std::string_view child_name) const;  // the first of that name below it
  template <class T>
  T* find(std::string_view child_name) const {
    return dynamic_cast<T*>(find(child_name));
  }
  std::shared_ptr<bool> token() const { return _token; }  // for Handle

  // Something that another module wants to keep with a control that isn't its own; one of each type.
  template <class T>
  T& attach(T value = {}) {
    return std::any_cast<T&>(attachment(typeid(T)) = std::move(value));
  }
  template <class T>
  T* attached() const {
    std::any* found = find_attachment(typeid(T));
    return found ? std::any_cast<T>(found) : nullptr;
  }

  // --- its place ------------------------------------------------------------------------------------------
  // Outside containers each edge lies at a share of the parent's size (0 to 1) plus an offset. A box that is smaller
  // than its least size grows, to the right and down unless `grow` says otherwise (−1 left or up, 0 both ways).
  void set_anchors(const Sides& shares, const Sides& offsets);
  void set_offsets(const Sides& offsets) { set_anchors(_anchors, offsets); }
  void fill_parent(const Sides& margins = {});                          // less the margins
  void place(const Vec2& pos, const Vec2& size = Vec2(0.0f));           // from the parent's top left corner
  void place_at(const Vec2& share, const Vec2& pos, const Vec2& size);  // `pos` from a point of the parent
  void set_pos(const Vec2& pos);                                        // moves the offsets
  void set_size(const Vec2& size);
  const Sides& anchors() const { return _anchors; }
  const Sides& offsets() const { return _offsets; }
  void set_grow(const Vec2& directions);

  // In a container: how it lies in its room, and its share of what is left over (0: no more than its least size).
  void set_lie(Lie across, Lie down);
  void set_expand(double across, double down);
  Lie lie_x() const { return _lie_x; }
  Lie lie_y() const { return _lie_y; }
  const Vec2& expand() const { return _expand; }
  bool free_standing = false;  // a container leaves it where it is

  void set_min_size(const Vec2& size);  // by hand; its content may ask for more
  Vec2 min_size() const;                // with the content, as of now
  void rearrange();                     // its least size or the places of its children may have changed

  Vec2 pos() const { return _rect.pos; }
  Vec2 size() const { return _rect.size; }
  const Rect& rect() const { return _rect; }  // in the parent
  Rect canvas_rect() const;                   // around it, on the canvas, with every scale above it
  Vec2 to_local(const Vec2& on_canvas) const;

  // --- its looks: none of these lays out or redraws anything ------------------------------------------------
  void set_visible(bool on);
  bool visible() const { return _visible; }
  bool shown() const;              // with all above it
  Color modulate;                  // with its children; factors above 1 are fine
  Color self_modulate;             // its own drawing alone
  double scale = 1.0, turn = 0.0;  // about the pivot; clockwise
  Vec2 squeeze{1.0f};              // further factors for x and y
  Vec2 pivot{0.0f};                // px from its top left corner
  Vec2 shift{0.0f};                // px, on top of its place: for motion
  bool behind = false;             // drawn before its parent's own drawing
  bool clips = false;              // children are cut off at its edges…
  Sides bleed;                     // …and these farther out

  void repaint();
  // Draws in place of draw(), for a control that needs no class of its own.
  std::function<void(Control&, Canvas&)> painter;

  // --- the player -------------------------------------------------------------------------------------------
  Pointer pointer = Pointer::STOP;
  Focus focus_mode = Focus::NONE;
  std::array<Handle<>, 6> neighbours;  // by Way; an empty one is found by its place
  bool hand_cursor = false;
  void set_interactive(bool on);  // false: no pointer and no focus for it and all below
  void grab_focus();
  void release_focus();
  bool has_focus() const;  // and is shown

  Signal<> resized, moved;
  Signal<bool> visibility_changed;  // shown or not, whichever control above caused it
  Signal<bool> focus_changed;
  Signal<> left;  // the tree, or about to be destroyed

  // --- whole subtrees ---------------------------------------------------------------------------------------
  void set_theme(std::shared_ptr<const Theme> theme);  // for it and all below
  const Theme& theme() const;

 protected:
  virtual Vec2 content_size() const { return Vec2(0.0f); }  // the least that its content needs
  virtual void arrange() {}  // containers place their children with put(); the anchored ones are placed already
  virtual void draw(Canvas& canvas);
  // What the pointer, or a key while it has the focus, does. True: nobody else needs to see it. Positions are local.
  virtual bool input(const InputEvent& /*event*/) { return false; }
  virtual void entered() {}                          // a Ui's tree
  void put(Control& child, const Rect& room) const;  // as the child lies in it

 private:
  friend class Ui;
  std::any& attachment(std::type_index type);
  std::any* find_attachment(std::type_index type) const;

  Control* _parent = nullptr;
  Ui* _ui = nullptr;
  std::vector<std::unique_ptr<Control>> _children;
  std::shared_ptr<bool> _token = std::make_shared<bool>(true);
  std::vector<std::pair<std::type_index, std::any>> _attachments;
  std::shared_ptr<const Theme> _theme;

  Sides _anchors, _offsets;
  Vec2 _grow{1.0f};
  Lie _lie_x = Lie::FILL, _lie_y = Lie::FILL;
  Vec2 _expand{0.0f};
  Vec2 _min_size{0.0f};
  Rect _rect;
  bool _visible = true, _interactive = true;
  bool _needs_layout = true, _child_needs_layout = false, _needs_paint = true;
  mutable std::optional<Vec2> _known_min_size;
  Canvas _canvas;  // as it was last drawn
};

}  // namespace engine
