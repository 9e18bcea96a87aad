// Builds what stands on a hull: masts, yards and rigging, and the sails, which are cloth and have a program of
// their own.
#pragma once

#include "engine/show/mesh.h"
#include "game/appearance/show/hull_shape.h"
#include "game/rules/skins.h"

namespace kav {

// Adds the rig of a level, in the ship's frame: `spars` painted for the program `ship`, `sails` for `sail`.
void build_rig(engine::MeshBuilder& spars, engine::MeshBuilder& sails, const HullShape& shape, const HullInfo& info,
               const HullMounts& mounts, int level, const Skin& skin);
// The sails once more, of as few triangles as still show their shape.
void build_distant_sails(engine::MeshBuilder& sails, const HullShape& shape, const HullInfo& info,
                         const HullMounts& mounts, int level, const Skin& skin);

}  // namespace kav
