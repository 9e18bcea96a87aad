#include "game/world/random_place.h"

#include "game/world/island.h"

namespace kav {

engine::Vec2 random_place(engine::Random& rng, const engine::Vec2& center, double radius) {
  const double angle = rng.unit() * engine::TAU;
  return center + polar(angle, radius * std::sqrt(rng.unit()));
}

}  // namespace kav
