// What is strewn over the islands, drawn in as much detail as its distance deserves.
//
// The things of an island lie in patches, each of which is culled by itself. Patches of one mesh still become one draw
// call. Within a patch each thing takes its next detail at its own distance, and little by little: the programs learn
// from presence(), in world.glsl, how much of it is there.
#pragma once

#include <deque>
#include <span>
#include <string>
#include <vector>

#include "engine/show/scene.h"
#include "game/world/island.h"

namespace kav {

class PropBatches {
 public:
  using Thing = engine::InstancesNode::Instance;
  struct Detail {
    engine::MeshRef mesh;
    engine::MaterialRef material;  // not for use at other distances; none: the mesh's own, which knows no presence()
    double from, to;               // metres to the camera, for each time that a thing is larger than the mesh
    bool casts_shadow = false;     // for those of more detail, too
    engine::MeshRef simple{};      // takes the mesh's place where the quality setting asks for it
  };
  struct Kind {
    std::string name;
    std::vector<Detail> details;
    bool thinned = false;  // where the quality setting asks for less
  };
  // Over so much of its distance a detail makes way for the next.
  static constexpr double CHANGE = 0.25;

  explicit PropBatches(engine::Node& parent) : _parent(parent) {}

  const Kind& define(Kind kind);
  void add(const Kind& kind, const IslandInfo& island, std::span<const Thing> things);
  // Things that are close together already.
  void add_patch(const Kind& kind, std::span<const Thing> things, const engine::Bounds& bounds);

  void set_reach(double factor);   // stretches all distances; the programs know it as prop_reach
  void set_density(double share);  // of what may be thinned
  void simplify(bool on);

 private:
  struct Batch {
    engine::InstancesNode* node;
    const Kind* kind;
    std::size_t detail;
    double smallest, largest;  // thing
  };
  void range(const Batch& batch) const;

  engine::Node& _parent;
  std::deque<Kind> _kinds;
  std::vector<Batch> _batches;
  double _reach = 1.0;
};

}  // namespace kav
