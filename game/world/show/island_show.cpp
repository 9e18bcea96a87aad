#include "game/world/show/island_show.h"

#include "game/world/show/island_props.h"
#include "game/world/show/jungle.h"
#include "game/world/show/magnification.h"
#include "game/world/show/terrain.h"

namespace kav {

IslandShow::IslandShow(engine::Scene& scene, const World& world, const IslandTextures& textures,
                       const IslandQuality& quality)
    : _scene(scene), _islands(scene.root.make<engine::Node>("Islands")), _quality(quality) {
  const auto ground = std::make_shared<engine::Material>("kav_terrain");
  ground->params.set("noise_tex", textures.noise);
  const Clearings clearings(world);
  build_terrain(_batches, world, ground);
  build_jungle(_batches, world, clearings, textures);
  scatter_props(_batches, world, clearings, ground);
  apply_quality(quality);
}

void IslandShow::apply_quality(const IslandQuality& quality) {
  _quality = quality;
  _batches.simplify(!quality.fine_leaves);
}

void IslandShow::frame() { _batches.set_reach(_quality.prop_vis_mul * magnification(_scene.camera)); }

}  // namespace kav
