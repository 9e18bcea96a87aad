// The islands of a match as they are seen: ground, jungle, palms and rocks. Built while the match loads.
#pragma once

#include "game/world/kav_world.h"
#include "game/world/show/island_textures.h"
#include "game/world/show/prop_batches.h"

namespace kav {

// What the quality setting says about the islands.
struct IslandQuality {
  double prop_vis_mul = 1.0;  // how far away plants and rocks are still drawn, and drawn in detail
  bool fine_leaves = true;    // on treetops close by
};

class IslandShow {
 public:
  IslandShow(engine::Scene& scene, const World& world, const IslandTextures& textures,
             const IslandQuality& quality = {});

  void apply_quality(const IslandQuality& quality);
  void frame();  // after the camera

 private:
  const engine::Scene& _scene;
  engine::Node& _islands;
  PropBatches _batches{_islands};
  IslandQuality _quality;
};

}  // namespace kav
