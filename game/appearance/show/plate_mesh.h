// Builds the armour of a hull: rows of riveted plates along its sides, in the metal of their level.
#pragma once

#include "engine/show/mesh.h"
#include "game/appearance/show/hull_shape.h"

namespace kav {

engine::MaterialRef plating_material();

// All that any level of armour has, for the program `plating`, which leaves out what a ship doesn't wear.
void build_plating(engine::MeshBuilder& out, const HullShape& shape, const HullMounts& mounts);

}  // namespace kav
