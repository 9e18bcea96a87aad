// A place drawn evenly over a disc.
#pragma once

#include "engine/maths.h"
#include "engine/random.h"

namespace kav {

// Two draws: the angle, then the distance.
engine::Vec2 random_place(engine::Random& rng, const engine::Vec2& center, double radius);

}  // namespace kav
