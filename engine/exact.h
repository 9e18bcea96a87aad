// Trigonometry, exponentials and noise with the same bits on every compiler and processor.
//
// Client and server build their worlds apart and compare digests, and the C library's functions differ
// between systems. These are made of integers and IEEE add, multiply, divide and square root alone.
// Each function's accuracy stands beside it.
#pragma once

#include <cstdint>

#include "engine/maths.h"

namespace engine::exact {

double sin(double x);
double cos(double x);
double atan2(double y, double x);
double exp(double x);
double log(double x);
double pow(double base, double exponent);

// (sin ψ, cos ψ), the direction in which a yaw looks on the sea plane.
inline Vec2 heading(double yaw) { return {static_cast<float>(sin(yaw)), static_cast<float>(cos(yaw))}; }

// The yaw that looks along a direction; 0 for the zero vector.
inline double yaw_of(const Vec2& direction) { return atan2(direction.x, direction.y); }

// The angle from a to b on the sea plane, positive from x toward z.
inline double signed_angle(const Vec2& a, const Vec2& b) {
  return atan2(cross(a, b), static_cast<double>(a.x) * b.x + static_cast<double>(a.y) * b.y);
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
