// What loot lies in, built from simple shapes. Metres, y up; fronts look toward +z.
#pragma once

#include "engine/show/mesh.h"

namespace kav {

struct LootMeshes {
  LootMeshes();

  engine::MeshRef crate;       // stands on y = 0
  engine::MeshRef barrel;      // stands upright, its middle at the origin
  engine::MeshRef chest, lid;  // the lid turns about its own x axis, which lies at CHEST_HINGE
  engine::MeshRef hut, door;   // the door turns about its own y axis, which lies at HUT_HINGE

  static constexpr engine::Vec3 CHEST_HINGE{0.0f, 0.95f, -0.62f};
  static constexpr engine::Vec3 HUT_HINGE{-0.6f, 1.3f, 1.72f};
};

}  // namespace kav
