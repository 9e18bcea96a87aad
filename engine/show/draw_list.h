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

// How far outside the view something may stand and still cast a shadow into it, toward the sun.
inline constexpr float SHADOW_REACH_M = 150.0f;

struct DrawList {
  std::vector<InstanceData> instances;
  std::vector<DrawCall> opaque;       // by material, then mesh
  std::vector<DrawCall> transparent;  // in drawing order
  std::vector<DrawCall> shadows;      // what may cast a shadow into view, without materials

  // Gathers all there is, hidden things and empty batches too, but shrunk to nothing: a picture that nobody sees,
  // for drivers that finish a program only when it draws.
  bool rehearsing = false;

  // `aspect` is width over height.
  void gather(const Scene& scene, double aspect);

 private:
  struct View;
  struct Thing {
    const DrawnNode* node;
    Mat4 world;
  };
  // Things in the order of their instances: those of one mesh and one material together, and of these first what is
  // only seen, last what only casts a shadow. So the seen and the casting ones each lie in one piece. What is near
  // comes first, since the card needn't light what it hides.
  enum class Part : std::uint32_t { SEEN, BOTH, CASTING };
  struct OpaqueThing {
    std::uint32_t material, mesh;
    Part part;
    float distance;
    std::uint32_t thing;
    auto operator<=>(const OpaqueThing&) const = default;
  };
  struct TransparentSurface {
    int priority;
    double nearness;
    std::uint32_t thing, surface;
    auto operator<=>(const TransparentSurface&) const = default;
  };

  void visit(const Node& node, const Mat4& parent_world, const View& view);
  void consider(const DrawnNode& node, const Mat4& world, const View& view);
  void add(const Thing& thing, double distance, bool seen, bool casting);
  void add_opaque(std::span<const OpaqueThing> group);
  void add_transparent(const TransparentSurface& item);
  void add_instances(const Thing& thing);

  Vec3 _eye{0.0f};
  std::vector<Thing> _things;
  std::vector<OpaqueThing> _opaque_things;
  std::vector<TransparentSurface> _transparent_surfaces;
};

}  // namespace engine
