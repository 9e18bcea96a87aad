// Columns of light over chests, crates and barrels, in the colour of the best that is in them. What would do the
// player's ship no good has a dim one, so that he sees from afar where to sail. The barrels of a wreck share one, and
// near the camera only the light at their foot is left: a column would stand across the view like a pillar.
//
// All of them are one draw call. The graphics card draws column, glow and glitter from one instance.
#pragma once

#include "engine/show/scene.h"
#include "game/loot/beacon_view.h"
#include "game/loot/kav_loot.h"

namespace kav {

// What the quality setting says about them.
struct BeamQuality {
  double reach = 900.0;  // m from the eye, at most
  int most = 0;          // at once; 0: no limit
  int least_level = 1;   // of chests and barrels
  int glitter_level = 1;
  double glow_reach = 420.0;  // m, on the water or the sand
};

class LootBeams {
 public:
  LootBeams(engine::Scene& scene, const Sim& sim, const Loot& loot);

  void apply_quality(const BeamQuality& quality);
  void frame(double dt);  // after the camera

  const std::vector<engine::InstancesNode::Instance>& drawn() const { return _node.instances; }

 private:
  struct Beacon {
    int id;
    bool faded;
    bool has_column = true;
    double rank = 0.0;  // the lowest are shown when there are too many
  };

  void look_around();
  void join_barrels();
  void add(const Beacon& beacon);
  double rank(const Beacon& beacon) const;
  double reach_of(const LootEntity& entity) const;

  const engine::Scene& _scene;
  const Sim& _sim;
  const Loot& _loot;
  engine::InstancesNode& _node;
  BeamQuality _quality;
  double _next_look = 0.0;  // s
  std::vector<int> _near;
  std::vector<Beacon> _beacons;
  std::vector<engine::Vec2> _joined;  // where barrels have a column
};

}  // namespace kav
