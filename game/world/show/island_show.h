// The islands of a match as they are seen: ground, plants, rocks, and what stands about the huts. Built while the match
// loads.
#pragma once

#include "game/appearance/show/loot_meshes.h"
#include "game/world/kav_world.h"
#include "game/world/show/island_textures.h"
#include "game/world/show/prop_batches.h"

namespace kav {

// What the quality setting says about the islands.
struct IslandQuality {
  double prop_vis_mul = 1.0;  // how far away plants and rocks are still drawn, and drawn in detail
  double prop_density = 1.0;  // share of the palms, bushes, ferns and boulders that are drawn
  bool fine_leaves = true;    // on treetops close by
};

class IslandShow {
 public:
  IslandShow(engine::Scene& scene, const World& world, const IslandTextures& textures, const LootMeshes& meshes,
             const IslandQuality& quality = {});

  void apply_quality(const IslandQuality& quality);
  void frame();  // after the camera

 private:
  engine::Scene& _scene;
  engine::Node& _islands;
  PropBatches _batches{_islands};
  IslandQuality _quality;
};

}  // namespace kav
