// What of a scene is in view, gathered so that a renderer can simply go through it: things of one mesh and one
// material lie together and become one draw call. Kept from frame to frame for its room, so that a steady frame
// allocates nothing.
#pragma once

#include <vector>

#include "engine/show/scene.h"

namespace engine {

// As the graphics card reads it: three rows of the world transform, then the four floats.
struct InstanceData {
  std::array<Vec4, 3> rows;
  Vec4 extra;
};

struct DrawCall {
  const Mesh* mesh = nullptr;
  std::uint32_t surface = 0;
  const Material* material = nullptr;
  std::uint32_t first = 0, count = 0;  // in `instances`
};

struct DrawList {
  std::vector<InstanceData> instances;
  std::vector<DrawCall> opaque;       // by material, then mesh
  std::vector<DrawCall> transparent;  // in drawing order
  std::vector<DrawCall> shadows;      // what may cast a shadow into view, without materials

  // `aspect` is width over height.
  void gather(const Scene& scene, double aspect);

 private:
  struct Item {
    DrawCall call;
    InstanceData instance;
    const InstancesNode* batch = nullptr;
    double depth = 0.0;
  };
  std::vector<Item> _items;
};

}  // namespace engine
