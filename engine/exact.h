// Trigonometry, exponentials and noise with the same bits on every compiler and processor.
//
// Client and server build their worlds apart and compare digests, and the C library's functions differ
// between systems. These are made of integers and IEEE add, multiply and divide alone. They take
// at most the library's time, exp() a little more, log() and pow() twice as much (`bench/run engine`).
//
// The largest relative errors found stand beside the functions; half a unit in the last place is 1.1e-16.
// Zeros, infinities and NaN give what they give in the C library, except where a comment says otherwise.
#pragma once

#include <cstdint>

#include "engine/maths.h"

namespace engine::exact {

// 4e-16 up to ±200,000. Beyond, x itself counts as rounded once more, which leaves little of a very large angle.
double sin(double x);
double cos(double x);

double atan2(double y, double x);  // 5e-16; signed zeros choose the side, so atan2(0, −0) is π
double exp(double x);              // 1.2e-16
double log(double x);              // 1.2e-16

// 1.2e-16 for everyday results, so whole powers of whole numbers are exact; 4e-16 close to the limits of double.
// A negative base, even −∞, gives NaN for a fractional exponent, and −0 counts as 0.
double pow(double base, double exponent);

// (sin ψ, cos ψ), the direction in which a yaw looks on the sea plane.
inline Vec2 heading(double yaw) { return {static_cast<float>(sin(yaw)), static_cast<float>(cos(yaw))}; }

// A direction turned by an angle, positive from x toward z.
inline Vec2 turned(const Vec2& v, double angle) {
  const auto s = static_cast<float>(sin(angle)), c = static_cast<float>(cos(angle));
  return {v.x * c - v.y * s, v.x * s + v.y * c};
}

// The yaw that looks along a direction; 0 for the zero vector. Adding 0 turns −0 into 0, which would give π.
inline double yaw_of(const Vec2& direction) { return atan2(direction.x, direction.y + 0.0); }

// The angle from a to b on the sea plane, positive from x toward z; 0 when either is the zero vector.
inline double signed_angle(const Vec2& a, const Vec2& b) {
  return atan2(cross(a, b), static_cast<double>(a.x) * b.x + static_cast<double>(a.y) * b.y + 0.0);
}

// Smooth simplex noise, about −1 to 1. Each further octave has twice the frequency and half the weight,
// and the sum is scaled back to the range of one.
class Noise {
 public:
  explicit Noise(std::uint32_t seed, double frequency = 0.01, int octaves = 1);

  double at(double x, double y) const;

 private:
  std::uint32_t _seed;
  double _frequency;
  int _octaves;
};

}  // namespace engine::exact
