// The one random generator of the game: PCG32, 64 bits of state, equal everywhere.
//
// Every call moves the state once, whatever it returns, so a stream can be followed by counting calls. Compilers differ
// in which argument of a function or operand of a sum they work out first: take two numbers in one expression only
// inside braces, Vec2{rng.unit(), rng.unit()}, where the order is fixed.
#pragma once

#include <cstdint>

namespace engine {

class Random {
 public:
  explicit Random(std::uint64_t seed = 0);

  std::uint64_t seed() const { return _seed; }
  std::uint64_t state() const { return _state; }
  void set_state(std::uint64_t state) { _state = state; }

  std::uint32_t bits();
  double unit();                        // in [0, 1)
  double real(double from, double to);  // in [from, to]
  int whole(int from, int to);          // in [from, to], both included, in either order
  bool chance(double share) { return unit() < share; }

  // A generator for a thing numbered `key`, fixed by the present state, which stays where it is.
  Random fork(std::int64_t key) const;

 private:
  std::uint64_t _seed;
  std::uint64_t _state;
};

}  // namespace engine
