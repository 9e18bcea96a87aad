#include "engine/random.h"

#include <algorithm>
#include <bit>

namespace engine {
namespace {

constexpr std::uint64_t MULTIPLIER = 6364136223846793005;
constexpr std::uint64_t INCREMENT = 2 * 54 + 1;  // stream 54, that of the published numbers

}  // namespace

Random::Random(std::uint64_t seed) : _seed(seed), _state(seed + INCREMENT) { bits(); }

std::uint32_t Random::bits() {
  const std::uint64_t before = _state;
  _state = before * MULTIPLIER + INCREMENT;
  if (_secret != Secret{}) return static_cast<std::uint32_t>(keyed_hash(_secret, before));
  const auto mixed = static_cast<std::uint32_t>((before ^ (before >> 18)) >> 27);
  return std::rotr(mixed, static_cast<int>(before >> 59));
}

double Random::unit() { return bits() * 0x1p-32; }

double Random::real(double from, double to) { return from + (to - from) * unit(); }

int Random::whole(int from, int to) {
  const auto [low, high] = std::minmax(from, to);
  const std::uint64_t count = static_cast<std::int64_t>(high) - low + 1;
  return static_cast<int>(low + static_cast<std::int64_t>((bits() * count) >> 32));
}

Random Random::fork(std::int64_t number) const {
  std::uint64_t hash = _state + static_cast<std::uint64_t>(number) * 0x9E3779B97F4A7C15;
  hash = (hash ^ (hash >> 30)) * 0xBF58476D1CE4E5B9;
  hash = (hash ^ (hash >> 27)) * 0x94D049BB133111EB;
  Random fork(hash ^ (hash >> 31));
  fork.hide(_secret);
  return fork;
}

}  // namespace engine
