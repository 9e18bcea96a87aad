// The one random generator of the game: PCG32, 64 bits of state, equal everywhere.
//
// Every call moves the state once, whatever it returns, so a stream can be followed by counting calls. Compilers differ
// in which argument of a function or operand of a sum they work out first: take two numbers in one expression only
// inside braces, Vec2{rng.unit(), rng.unit()}, where the order is fixed.
//
// Whoever has seen some of its numbers can work out the state, and from that all others. Where he would gain by it,
// they are drawn with a secret.
#pragma once

#include <cstdint>

#include "engine/secrets.h"

namespace engine {

class Random {
 public:
  explicit Random(std::uint64_t seed = 0);
  void hide(const Secret& secret) { _secret = secret; }  // what it draws from now on, and its forks

  std::uint64_t seed() const { return _seed; }
  std::uint64_t state() const { return _state; }
  void set_state(std::uint64_t state) { _state = state; }

  std::uint32_t bits();
  double unit();                        // in [0, 1)
  double real(double from, double to);  // in [from, to]
  int whole(int from, int to);          // in [from, to], both included, in either order
  bool chance(double share) { return unit() < share; }

  // A generator for a thing with this number, fixed by the present state, which stays where it is.
  Random fork(std::int64_t number) const;

 private:
  std::uint64_t _seed;
  std::uint64_t _state;
  Secret _secret{};  // 0: none
};

}  // namespace engine
