// Builds the armour of a hull: rows of riveted plates along its sides, in the metal of their level.
#pragma once

#include "engine/show/mesh.h"
#include "game/appearance/show/hull_shape.h"

namespace kav {

// `plating` is the level of the armour, from 1 on. Painted for the program `ship`.
void build_plating(engine::MeshBuilder& out, const HullShape& shape, const HullMounts& mounts, int plating);

}  // namespace kav
