// Crates and barrels on the waves, and barrels on their way into the water.
#pragma once

#include "game/appearance/show/loot_meshes.h"
#include "game/loot/kav_loot.h"
#include "game/presentation/show/kav_ocean.h"

namespace kav {

class LootShow {
 public:
  LootShow(engine::Scene& scene, const Loot& loot, const Ocean& ocean, const LootMeshes& meshes);

  // Shows what lies around `focus`, the place of the ship that is followed, at the match second `now`.
  void frame(double dt, double now, const engine::Vec2& focus);

 private:
  engine::Mat4 afloat(const LootEntity& entity, const engine::Vec2& at, double above) const;
  engine::Mat4 place_barrel(const LootEntity& barrel, double now) const;

  const Loot& _loot;
  const Ocean& _ocean;
  engine::InstancesNode &_crates, &_barrels;
  double _time = 0.0;
};

}  // namespace kav
