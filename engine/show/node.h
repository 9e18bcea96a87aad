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
  explicit Node(std::string node_name = {}) : name(std::move(node_name)) {}
  virtual ~Node() = default;
  Node(const Node&) = delete;
  Node& operator=(const Node&) = delete;

  std::string name;
  bool visible = true;  // hides the children too

  Node* parent() const { return _parent; }
  const std::vector<std::unique_ptr<Node>>& children() const { return _children; }

  template <class T, class... Args>
  T& make(Args&&... args) {
    return static_cast<T&>(add(std::make_unique<T>(std::forward<Args>(args)...)));
  }
  Node& add(std::unique_ptr<Node> child);
  std::unique_ptr<Node> remove(Node& child);
  void clear();

 private:
  Node* _parent = nullptr;
  std::vector<std::unique_ptr<Node>> _children;
};

// Has a place in space, relative to its parent's.
class Node3 : public Node {
 public:
  using Node::Node;

  Mat4 local{1.0f};
  Mat4 world() const;
  void place(const Vec3& pos, double yaw = 0.0, double scale = 1.0);
};

// Draws a mesh where it stands.
class MeshNode : public Node3 {
 public:
  MeshNode(std::string node_name, MeshRef node_mesh, MaterialRef node_material = nullptr);

  MeshRef mesh;
  MaterialRef material;  // in place of all its surfaces' own
  Vec4 extra{0.0f};      // the instance's four floats
  bool casts_shadow = true;
  double range_begin = 0.0, range_end = 0.0;  // metres from the camera; an end of 0 has no limit
};

// Draws one mesh many times. Slots can be rewritten at any time.
class InstancesNode : public Node3 {
 public:
  struct Instance {
    Mat4 transform{1.0f};
    Vec4 extra{0.0f};
  };
  InstancesNode(std::string node_name, MeshRef node_mesh, MaterialRef node_material = nullptr);

  MeshRef mesh;
  MaterialRef material;
  std::vector<Instance> instances;
  std::size_t shown = static_cast<std::size_t>(-1);  // only the first so many
  Bounds bounds{Vec3(0.0f), -1.0f};                  // of them all, by hand; a negative radius is never culled
  bool casts_shadow = false;
  double range_end = 0.0;  // metres from the camera to the batch
};

}  // namespace engine
