// What is strewn over the islands, drawn in as much detail as its distance deserves.
//
// The things of an island lie in patches, each of which is culled and chooses its details by itself. Patches of one
// mesh still become one draw call.
#pragma once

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
    engine::MaterialRef material;
    double from, to;  // metres from the patch's edge to the camera
    bool casts_shadow = false;
    engine::MeshRef simple{};  // takes the mesh's place where the quality setting asks for it
  };

  explicit PropBatches(engine::Node& parent) : _parent(parent) {}

  void add(const std::string& name, const IslandInfo& island, std::span<const Thing> things,
           std::span<const Detail> details);
  // Things that are close together already.
  void add_patch(const std::string& name, std::span<const Thing> things, const engine::Bounds& bounds,
                 std::span<const Detail> details);
  void set_reach(double factor);  // stretches all distances
  void simplify(bool on);

 private:
  struct Batch {
    engine::InstancesNode* node;
    Detail detail;
  };
  void range(const Batch& batch) const;

  engine::Node& _parent;
  std::vector<Batch> _batches;
  double _reach = 1.0;
  bool _simple = false;
};

}  // namespace kav
