// Rocks of 1 m radius about the origin, with vertices as kav_terrain.glsl reads them.
#pragma once

#include "engine/show/mesh.h"

namespace kav {

engine::MeshRef boulder_mesh(bool simple = false);
engine::MeshRef stack_mesh(bool simple = false);  // a tower of pillars, 1 m high

}  // namespace kav
