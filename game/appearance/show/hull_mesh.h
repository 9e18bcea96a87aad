// Builds a hull of planks, and what is fixed to it. Masts and sails are the rig's.
//
// All of it is in the ship's frame and painted for the program `ship`.
#pragma once

#include "engine/show/mesh.h"
#include "game/appearance/show/hull_shape.h"
#include "game/rules/skins.h"

namespace kav {

// Skin, bulwarks with their gun ports, mouldings, stem, stern and decks.
void build_hull(engine::MeshBuilder& out, const HullShape& shape, const HullMounts& mounts, int level,
                const Skin& skin);

// Windows, lanterns, figurehead, wheel and the like.
void build_fittings(engine::MeshBuilder& out, const HullShape& shape, const HullMounts& mounts, int level,
                    const Skin& skin);

}  // namespace kav
