/*
 * Builds the islands' ground, plants, rocks and huts once, in the constructor, into a single
 * PropBatches. Styles and huts come first, as the clearings need the huts and the builders need
 * all three. Afterwards only the level of detail, the density and the drawing distance change.
 */
#include "game/world/show/island_show.h"

#include "game/presentation/show/magnification.h"
#include "game/world/show/island_props.h"
#include "game/world/show/jungle.h"
#include "game/world/show/terrain.h"

namespace kav {

IslandShow::IslandShow(engine::Scene& scene, const World& world, const IslandTextures& textures,
                       const LootMeshes& meshes, const IslandQuality& quality)
    : _scene(scene), _islands(scene.root.make<engine::Node>("Islands")), _quality(quality) {
  std::vector<IslandStyle> styles;
  // The builders look styles up by island index, so this order must match the indices.
  for (const IslandInfo& island : world.islands()) styles.push_back(style_of(world, island));
  const std::vector<Hut> huts = find_huts(world);
  const Clearings clearings(world, huts);
  build_terrain(_batches, world, styles, textures);
  build_jungle(_batches, world, styles, clearings, textures);
  scatter_props(_batches, world, styles, clearings, textures);
  furnish_huts(_batches, world, huts, meshes);
  apply_quality(quality);
}

void IslandShow::apply_quality(const IslandQuality& quality) {
  _quality = quality;
  _batches.simplify(!quality.fine_leaves);
  _batches.set_density(quality.prop_density);
}

void IslandShow::frame() {
  // Depends on the camera's magnification, so it is worked out anew each frame. Batches and
  // shaders must get the same value.
  const double reach = _quality.prop_vis_mul * magnification(_scene.camera);
  _batches.set_reach(reach);
  _scene.shared.set("prop_reach", reach);
}

}  // namespace kav
