// Vectors, angles and the small arithmetic that the whole program shares.
//
// Space is right-handed with +y up, in metres. The sea plane is (x, z), and a 2D point holds (x, z) in
// its (x, y). A yaw ψ gives the heading (sin ψ, cos ψ). Vectors hold 32-bit reals, every other real has 64.
// Nothing here calls the C library's trigonometry: the simulation takes that from engine/exact.h.
#pragma once

#include <array>
#include <cmath>
#include <cstdint>
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>
#include <limits>

namespace engine {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;
using Mat4 = glm::mat4;

inline constexpr double PI = 3.14159265358979323846;
inline constexpr double TAU = 2.0 * PI;
inline constexpr double INF = std::numeric_limits<double>::infinity();

constexpr double radians(double degrees) { return degrees * (PI / 180.0); }
constexpr double degrees(double radians) { return radians * (180.0 / PI); }

// The lower bound is tested first, so it wins when lo > hi. NaN passes through.
template <class T>
constexpr T clamp(T x, T lo, T hi) {
  return x < lo ? lo : (x > hi ? hi : x);
}

constexpr double lerp(double a, double b, double t) { return a + (b - a) * t; }

// Where x lies between a and b, unclamped; 0 when the two are equal.
constexpr double inverse_lerp(double a, double b, double x) { return a == b ? 0.0 : (x - a) / (b - a); }

// 0 up to `from`, 1 from `to` on, smooth between them. `from` may be the larger one.
constexpr double smoothstep(double from, double to, double x) {
  const double t = clamp(inverse_lerp(from, to, x), 0.0, 1.0);
  return t * t * (3.0 - 2.0 * t);
}

// One step of at most `step` from x toward target.
constexpr double move_toward(double x, double target, double step) {
  return target > x ? (x + step < target ? x + step : target) : (x - step > target ? x - step : target);
}

// Half away from zero.
inline double round_half_away(double x) { return std::round(x); }

// Wraps into [−π, π).
inline double wrap_angle(double a) {
  if (a >= -PI && a < PI) return a;
  if (std::abs(a) > 1e9) a = std::remainder(a, TAU);  // slow, but exact
  const double wrapped = a - TAU * std::floor((a + PI) / TAU);
  return wrapped < -PI || wrapped >= PI ? -PI : wrapped;  // where rounding has carried it out of the range
}

// Toward zero, saturating at the type's limits. NaN and the infinities give `otherwise`.
template <class Int = std::int64_t>
Int to_whole(double x, Int otherwise = 0) {
  if (!std::isfinite(x)) return otherwise;
  if (x <= static_cast<double>(std::numeric_limits<Int>::min())) return std::numeric_limits<Int>::min();
  if (x >= static_cast<double>(std::numeric_limits<Int>::max())) return std::numeric_limits<Int>::max();
  return static_cast<Int>(x);
}

inline bool is_finite(const Vec2& v) { return std::isfinite(v.x) && std::isfinite(v.y); }
inline bool is_finite(const Vec3& v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

// The zero vector stays zero.
inline Vec2 normalized(const Vec2& v) {
  const float length = std::sqrt(v.x * v.x + v.y * v.y);
  return length > 0.0f ? v / length : Vec2(0.0f);
}
inline Vec3 normalized(const Vec3& v) {
  const float length = std::sqrt(v.x * v.x + v.y * v.y + v.z * v.z);
  return length > 0.0f ? v / length : Vec3(0.0f);
}

inline double length_squared(const Vec2& v) { return v.x * v.x + v.y * v.y; }
inline double distance(const Vec2& a, const Vec2& b) { return std::sqrt(length_squared(b - a)); }
inline double cross(const Vec2& a, const Vec2& b) { return a.x * b.y - a.y * b.x; }

inline Vec2 flat(const Vec3& v) { return {v.x, v.z}; }
inline Vec3 on_sea(const Vec2& v, double height = 0.0) { return {v.x, static_cast<float>(height), v.y}; }

// sRGB with alpha, each 0 to 1 and beyond.
struct Color {
  float r = 1.0f, g = 1.0f, b = 1.0f, a = 1.0f;
  bool operator==(const Color&) const = default;
};

// 0xRRGGBB.
constexpr Color rgb(std::uint32_t hex) {
  return {((hex >> 16) & 255) / 255.0f, ((hex >> 8) & 255) / 255.0f, (hex & 255) / 255.0f, 1.0f};
}

}  // namespace engine
