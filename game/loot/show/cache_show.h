// The chests and huts on the islands in which caches lie. A chest throws its treasure up and vanishes once it is
// looted, a hut stays open.
#pragma once

#include <vector>

#include "engine/show/scene.h"
#include "game/appearance/show/loot_meshes.h"
#include "game/loot/kav_loot.h"
#include "game/presentation/show/kav_fx.h"

namespace kav {

class CacheShow : public engine::Listener {
 public:
  CacheShow(engine::Scene& scene, Mode mode, const World& world, const Loot& loot, const LootMeshes& meshes, Fx& fx);

  void listen(MatchEvents& events);                   // whatever is gone without being told of was looted long ago
  void set_reach(double factor) { _reach = factor; }  // stretches the distances up to which they are drawn
  void frame(double dt);                              // after the camera

 private:
  struct Cache {
    int id;
    bool chest;  // else a hut
    engine::Mat4 place;
    double looted_s = engine::INF;  // ago
    int level = 0;                  // of the best that was in it; 0: supplies alone
  };
  void on_looted(const LootEntity& entity, Ship* ship);
  void add_chest(const Cache& cache, double looted_s);
  void burst(const Cache& cache);
  void vanish(const Cache& cache);
  void add_hut(const engine::Mat4& place, double looted_s);

  const engine::Scene& _scene;
  const Loot& _loot;
  const Fx& _fx;
  double _reach = 1.0;
  std::vector<Cache> _caches;
  engine::InstancesNode &_chests, &_lids, &_huts, &_doors;
  FxPool _bursts, _poofs;
};

}  // namespace kav
