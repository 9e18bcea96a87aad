// How long the drawn islands of a match take to build, which is part of loading it.
#include <fmt/format.h>

#include "bench/measure.h"
#include "game/world/show/island_show.h"

int main() {
  fmt::print("island_textures {:.1f} ms\n", time_of(5, [] { kav::IslandTextures(); }));
  const kav::IslandTextures textures;
  const kav::LootMeshes meshes;
  for (const kav::Mode mode : {kav::Mode::BR, kav::Mode::QUICK}) {
    const kav::World world(mode, engine::Random(1));
    const double ms = time_of(10, [&] {
      engine::Scene scene;
      kav::IslandShow(scene, world, textures, meshes);
    });
    fmt::print("islands_{} {:.1f} ms\n", kav::word(mode), ms);
  }
}
