// Builds the weapons that stand on a ship's mounts, as the manifest measures them: the mount at the origin, the
// muzzle where shots leave it.
#pragma once

#include "engine/show/mesh.h"

namespace kav {

// Both point toward +z, painted for the program `ship`.
void build_cannon(engine::MeshBuilder& out, const engine::Vec3& muzzle, int level);
void build_harpoon(engine::MeshBuilder& out, const engine::Vec3& muzzle, int level);

}  // namespace kav
