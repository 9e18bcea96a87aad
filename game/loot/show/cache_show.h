// The chests and huts on the islands in which caches lie. They stand open once they are looted.
#pragma once

#include <vector>

#include "engine/show/scene.h"
#include "game/loot/kav_loot.h"
#include "game/loot/show/loot_meshes.h"

namespace kav {

// Whether a cache is drawn as a chest; the others are huts.
bool cache_has_chest(Mode mode, CacheKind kind, int anchor_index);

class CacheShow {
 public:
  CacheShow(engine::Scene& scene, Mode mode, const World& world, const Loot& loot, const LootMeshes& meshes);

  void set_reach(double factor) { _reach = factor; }  // stretches the distances up to which they are drawn
  void frame(double dt);                              // after the camera

 private:
  struct Cache {
    int id;
    bool chest;  // else a hut
    engine::Mat4 place;
    double open = 0.0;  // 0 to 1
  };
  const engine::Scene& _scene;
  const Loot& _loot;
  double _reach = 1.0;
  std::vector<Cache> _caches;
  engine::InstancesNode &_chests, &_lids, &_huts, &_doors;
};

}  // namespace kav
