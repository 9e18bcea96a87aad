// What room a screen has for all that lies in front of the world, and how large that must be. The default is a
// desktop's: everything has the size that it is made in, and the whole canvas is free.
//
// Whoever places something does it in a function that reads the layout and may run at any time, since a player can take
// up another device in the middle of a match. So nobody keeps older places to bring them back.
#pragma once

#include "engine/show/ui/control.h"

namespace kav {

struct ScreenLayout {
  enum class Kind : std::uint8_t { DESKTOP, PHONE, TABLET };

  Kind kind = Kind::DESKTOP;
  double scale = 1.0;                  // of what is read
  double point = 1.0;                  // px of the canvas; a point is about as long on every screen, as thumbs are
  engine::Sides covered;               // px of the canvas at its edges that the device hides or needs for itself
  std::vector<engine::Rect> controls;  // on the canvas: what thumbs press, so that nothing else may lie there

  bool operator==(const ScreenLayout&) const = default;

  bool by_touch() const { return kind != Kind::DESKTOP; }
  engine::Rect room(const engine::Vec2& canvas) const;                                      // what isn't covered
  float points(double number) const { return static_cast<float>(number * point / scale); }  // as place() takes lengths

  // Puts a control `pos` away from a point of the room, which is given as a share of it. Its parent fills the canvas.
  // `pos` and `size` are a desktop's; the scale spreads them from that point. `grow` is that of Control::set_grow.
  void place(engine::Control& control, const engine::Vec2& share, const engine::Vec2& pos,
             const engine::Vec2& size = engine::Vec2(0.0f), const engine::Vec2& grow = engine::Vec2(1.0f)) const;
};

}  // namespace kav
