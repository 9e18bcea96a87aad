// The tree of what is seen. A node is owned by its parent; whoever made it may keep a reference for as long
// as the tree above it stands. Nodes only hold state: moving them each frame is plain code elsewhere.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/maths.h"
#include "engine/show/mesh.h"

namespace engine {

class Node {
 public:
  enum class Kind : std::uint8_t { GROUP, PLACE, MESH, INSTANCES };  // Node, Node3, MeshNode, InstancesNode

  explicit Node(std::string node_name = {}) : Node(std::move(node_name), Kind::GROUP) {}
  virtual ~Node() = default;
  Node(const Node&) = delete;
  Node& operator=(const Node&) = delete;

  std::string name;
  bool visible = true;  // hides the children too

  Kind kind() const { return _kind; }
  const std::vector<std::unique_ptr<Node>>& children() const { return _children; }

  template <class T, class... Args>
  T& make(Args&&... args) {
    return static_cast<T&>(add(std::make_unique<T>(std::forward<Args>(args)...)));
  }
  Node& add(std::unique_ptr<Node> child);
  void clear();

 protected:
  Node(std::string node_name, Kind kind) : name(std::move(node_name)), _kind(kind) {}

 private:
  const Kind _kind;
  std::vector<std::unique_ptr<Node>> _children;
};

// Has a place in space, relative to its parent's.
class Node3 : public Node {
 public:
  explicit Node3(std::string node_name = {}) : Node3(std::move(node_name), Kind::PLACE) {}

  Mat4 local{1.0f};
  void place(const Vec3& pos, double yaw = 0.0, double scale = 1.0);

 protected:
  using Node::Node;
};

// What all nodes that are drawn have in common.
class DrawnNode : public Node3 {
 public:
  MeshRef mesh;
  MaterialRef material;  // in place of all its surfaces' own
  bool casts_shadow;     // its opaque surfaces do
  // Metres from the camera to the middle of the bounds; an end of 0 has no limit.
  double range_begin = 0.0, range_end = 0.0;

 protected:
  DrawnNode(std::string node_name, Kind kind, MeshRef node_mesh, MaterialRef node_material, bool node_casts_shadow);
};

// Draws a mesh where it stands.
class MeshNode : public DrawnNode {
 public:
  MeshNode(std::string node_name, MeshRef node_mesh, MaterialRef node_material = nullptr);

  Vec4 extra{0.0f};  // the instance's four floats
};

// Draws one mesh many times, and casts no shadow unless told to. Slots can be rewritten at any time.
class InstancesNode : public DrawnNode {
 public:
  struct Instance {
    Mat4 transform{1.0f};
    Vec4 extra{0.0f};
  };
  InstancesNode(std::string node_name, MeshRef node_mesh, MaterialRef node_material = nullptr);

  std::vector<Instance> instances;
  std::size_t shown = static_cast<std::size_t>(-1);  // only the first so many
  Bounds bounds{Vec3(0.0f), -1.0f};                  // of them all, by hand; a negative radius is never culled
  // Each is left out by itself nearer to the camera than the first, and farther than the second: metres for each time
  // that it is larger than the mesh.
  float each_begin = 0.0f, each_end = INFINITY;
};

}  // namespace engine
