// Arithmetic on colours, as they are written: in sRGB.
#pragma once

#include "engine/maths.h"

namespace engine {

constexpr Color with_alpha(const Color& c, double alpha) { return {c.r, c.g, c.b, static_cast<float>(alpha)}; }
constexpr Color faded(const Color& c, double by) { return with_alpha(c, c.a * by); }
// a at 0, b at 1, alpha included.
constexpr Color mixed(const Color& a, const Color& b, double t) {
  const auto part = [t](float x, float y) { return static_cast<float>(lerp(x, y, t)); };
  return {part(a.r, b.r), part(a.g, b.g), part(a.b, b.b), part(a.a, b.a)};
}
// Towards black or white; the alpha stays.
constexpr Color darkened(const Color& c, double by) { return mixed(c, {0.0f, 0.0f, 0.0f, c.a}, by); }
constexpr Color lightened(const Color& c, double by) { return mixed(c, {1.0f, 1.0f, 1.0f, c.a}, by); }

}  // namespace engine
