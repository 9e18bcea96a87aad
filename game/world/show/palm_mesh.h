// Palms and ferns: feet at the origin, palms leaning toward +z. Drawn by kav_palm.glsl.
#pragma once

#include "engine/show/mesh.h"

namespace kav {

// 8 m tall. All have the same leaves in the same places, so that one can take another's place unseen.
struct PalmDetail {
  int trunk_rings, trunk_sides;
  int leaflets;  // on either side of a leaf
  bool nuts = false;
};
engine::MeshRef palm_mesh(const PalmDetail& detail);

engine::MeshRef fern_mesh(int leaflets);  // 2 m across

}  // namespace kav
