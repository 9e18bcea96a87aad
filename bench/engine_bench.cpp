// How long the simulation's own functions take, mostly as a multiple of the C library's time in the same run.
#include <fmt/format.h>

#include <array>
#include <cmath>
#include <type_traits>

#include "bench/measure.h"
#include "engine/exact.h"
#include "engine/random.h"

namespace {

struct Point {
  double x, y;
};

std::array<Point, 4096> random_points() {
  engine::Random random(1);
  std::array<Point, 4096> points;
  for (Point& point : points) point = {random.real(0.0, 10.0), random.real(-3.0, 3.0)};
  return points;
}

// Nanoseconds for one call.
template <class Function>
double ns_of(const Function& function) {
  static constexpr int ROUNDS = 200, REPEATS = 10;
  const auto points = random_points();
  volatile double result = 0.0;  // so that the compiler can't leave the calls out
  const double ms = time_of(ROUNDS, [&] {
    for (int repeat = 0; repeat < REPEATS; ++repeat) {
      for (const Point& point : points) {
        if constexpr (std::is_invocable_v<Function, double>) {
          result = function(point.x);
        } else {
          result = function(point.x, point.y);
        }
      }
    }
  });
  return 1e6 * ms / static_cast<double>(REPEATS * points.size());
}

template <class Function>
void compare(const char* name, Function* exact, std::type_identity_t<Function>* library) {
  fmt::print("{} {:.2f} x_library\n", name, ns_of(exact) / ns_of(library));
}

}  // namespace

int main() {
  namespace exact = engine::exact;
  compare("exact_sin", exact::sin, std::sin);
  compare("exact_cos", exact::cos, std::cos);
  compare("exact_atan2", exact::atan2, std::atan2);
  compare("exact_exp", exact::exp, std::exp);
  compare("exact_log", exact::log, std::log);
  compare("exact_pow", exact::pow, std::pow);

  const exact::Noise noise(1, 0.5);
  fmt::print("noise_octave {:.1f} ns\n", ns_of([&](double x, double y) { return noise.at(x, y); }));
}
