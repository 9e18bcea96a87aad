// Rectangles and transforms of flat things: pictures, canvases, controls. x to the right, y down.
#pragma once

#include "engine/maths.h"

namespace engine {

// One length for each side of something.
struct Sides {
  float left = 0.0f, top = 0.0f, right = 0.0f, bottom = 0.0f;

  static constexpr Sides all(float length) { return {length, length, length, length}; }
  constexpr Vec2 start() const { return {left, top}; }
  constexpr Vec2 sum() const { return {left + right, top + bottom}; }
  bool operator==(const Sides&) const = default;
};

struct Rect {
  Vec2 pos{0.0f}, size{0.0f};

  Vec2 end() const { return pos + size; }
  Vec2 center() const { return pos + size * 0.5f; }
  bool has_area() const { return size.x > 0.0f && size.y > 0.0f; }
  bool contains(const Vec2& p) const { return p.x >= pos.x && p.y >= pos.y && p.x < end().x && p.y < end().y; }
  bool overlaps(const Rect& other) const { return common(other).has_area(); }
  Rect grown(const Sides& by) const { return {pos - by.start(), size + by.sum()}; }
  Rect grown(double by) const { return grown(Sides::all(static_cast<float>(by))); }
  Rect common(const Rect& other) const;  // without area when they don't meet
  Rect with(const Rect& other) const;    // around both
  bool operator==(const Rect&) const = default;
};

inline Rect Rect::common(const Rect& other) const {
  const Vec2 from = glm::max(pos, other.pos), to = glm::min(end(), other.end());
  return {from, glm::max(to - from, Vec2(0.0f))};
}

inline Rect Rect::with(const Rect& other) const {
  const Vec2 from = glm::min(pos, other.pos), to = glm::max(end(), other.end());
  return {from, to - from};
}

// Moves, turns and scales points.
struct Transform2 {
  Vec2 x{1.0f, 0.0f}, y{0.0f, 1.0f}, origin{0.0f};  // where the axes and the origin go

  static Transform2 moved(const Vec2& by) { return {{1.0f, 0.0f}, {0.0f, 1.0f}, by}; }
  static Transform2 scaled(const Vec2& by) { return {{by.x, 0.0f}, {0.0f, by.y}, {0.0f, 0.0f}}; }
  static Transform2 turned(double radians);  // clockwise on the screen

  Vec2 operator*(const Vec2& p) const { return x * p.x + y * p.y + origin; }
  Transform2 operator*(const Transform2& inner) const {
    return {x * inner.x.x + y * inner.x.y, x * inner.y.x + y * inner.y.y, *this * inner.origin};
  }
  Rect around(const Rect& rect) const;  // around what it makes of a rectangle
  Transform2 inverse() const;           // the identity for one that flattens everything
  bool operator==(const Transform2&) const = default;
};

inline Transform2 Transform2::turned(double radians) {
  const float c = static_cast<float>(std::cos(radians)), s = static_cast<float>(std::sin(radians));
  return {{c, s}, {-s, c}, {0.0f, 0.0f}};
}

inline Rect Transform2::around(const Rect& rect) const {
  const Vec2 across = x * rect.size.x, down = y * rect.size.y, corner = *this * rect.pos;
  const Vec2 from = corner + glm::min(across, Vec2(0.0f)) + glm::min(down, Vec2(0.0f));
  return {from, glm::abs(across) + glm::abs(down)};
}

inline Transform2 Transform2::inverse() const {
  const float area = x.x * y.y - x.y * y.x;
  if (area == 0.0f) return {};
  const Transform2 turn{Vec2(y.y, -x.y) / area, Vec2(-y.x, x.x) / area, {0.0f, 0.0f}};
  return {turn.x, turn.y, -(turn * origin)};
}

}  // namespace engine
