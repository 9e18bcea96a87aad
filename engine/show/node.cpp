#include "engine/show/node.h"

#include <glm/gtc/matrix_transform.hpp>

namespace engine {

Node& Node::add(std::unique_ptr<Node> child) { return *_children.emplace_back(std::move(child)); }

void Node::clear() { _children.clear(); }

void Node3::place(const Vec3& pos, double yaw, double scale) {
  const Mat4 moved = glm::translate(Mat4(1.0f), pos);
  const Mat4 turned = glm::rotate(moved, static_cast<float>(yaw), Vec3(0.0f, 1.0f, 0.0f));
  local = glm::scale(turned, Vec3(static_cast<float>(scale)));
}

DrawnNode::DrawnNode(std::string node_name, Kind kind, MeshRef node_mesh, MaterialRef node_material,
                     bool node_casts_shadow)
    : Node3(std::move(node_name), kind),
      mesh(std::move(node_mesh)),
      material(std::move(node_material)),
      casts_shadow(node_casts_shadow) {}

MeshNode::MeshNode(std::string node_name, MeshRef node_mesh, MaterialRef node_material)
    : DrawnNode(std::move(node_name), Kind::MESH, std::move(node_mesh), std::move(node_material), true) {}

InstancesNode::InstancesNode(std::string node_name, MeshRef node_mesh, MaterialRef node_material)
    : DrawnNode(std::move(node_name), Kind::INSTANCES, std::move(node_mesh), std::move(node_material), false) {}

}  // namespace engine
