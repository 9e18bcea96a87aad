// Builds what has grown on a ship: limbs, barnacles and weed.
#pragma once

#include "engine/random.h"
#include "engine/show/mesh.h"
#include "game/appearance/show/hull_shape.h"
#include "game/rules/skins.h"

namespace kav {

// In the ship's frame, painted for the program `ship`. Seen closely the limbs are rounder, and have their suckers.
void build_sea_life(engine::MeshBuilder& out, const HullShape& shape, int level, const Skin& skin, bool closely);

// Hangs from a line between two points.
void hang_weed(engine::MeshBuilder& out, engine::Random& random, const engine::Vec3& from, const engine::Vec3& to);

}  // namespace kav
