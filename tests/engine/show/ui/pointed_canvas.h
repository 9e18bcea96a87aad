// A canvas, and a player who points, clicks and presses keys there.
#pragma once

#include <gtest/gtest.h>

#include "engine/show/ui/ui.h"

namespace engine {

class PointedCanvas : public testing::Test {
 protected:
  using Kind = InputEvent::Kind;

  // Puts a control at a fixed rectangle relative to `parent`; the remaining arguments go to its
  // constructor.
  template <class T, class... Args>
  T& at(Control& parent, const Rect& rect, Args&&... args) {
    T& made = parent.make<T>(std::forward<Args>(args)...);
    made.place(rect.pos, rect.size);
    return made;
  }
  // A button that writes its name into `log`.
  Button& button(Control& parent, const Rect& rect, std::string name) {
    // The button shows no text. Its name serves both `focus()` and `log`, so a test can tell who
    // has the focus and who was pressed.
    Button& made = at<Button>(parent, rect, "", name);
    made.pressed.connect([this, name] { log += name; });
    return made;
  }
  // Does not touch `_mouse`, so the motion of a later move() counts from the last move(), not from
  // here.
  bool mouse(const Vec2& pos, bool down, MouseButton which = MouseButton::LEFT) {
    return ui.handle({.kind = Kind::MOUSE_BUTTON, .mouse_button = which, .down = down, .pos = pos});
  }
  bool move(const Vec2& pos) {
    const Vec2 motion = pos - std::exchange(_mouse, pos);
    return ui.handle({.kind = Kind::MOUSE_MOTION, .pos = pos, .motion = motion});
  }
  bool click(const Vec2& pos) {
    // Moves there first, so that the pointer has arrived before the button goes down. The answer
    // is that of the press; whether the release was used is dropped.
    move(pos);
    const bool used = mouse(pos, true);
    mouse(pos, false);
    return used;
  }
  bool key(Key which) {
    const bool used = ui.handle({.key = which, .down = true});
    // Lets the key go again, as `down` is left at its default. The result is that of the press
    // alone.
    ui.handle({.key = which});
    return used;
  }
  std::string focus() const { return ui.focused() ? ui.focused()->name : "none"; }

  Ui ui;
  Control& root = ui.layer(0);
  std::string log;

 private:
  Vec2 _mouse{0.0f};
};

}  // namespace engine
