// What treetops and bushes are made of, with vertices as kav_jungle.glsl reads them.
#pragma once

#include <span>

#include "engine/show/node.h"

namespace kav {

// Of 1 m radius. Leaves hang around a dome, which lies in their shade: the fewer they are the less, so that all details
// are equally bright.
engine::MeshRef leafy_top_mesh(int leaves, double leaf_length, double shade, bool simple = false);
engine::MeshRef plain_top_mesh();

// Treetops as they look from far: domes alone, which grow as the leaves go. `extra` says how yellow they are, and what
// blossoms they bear.
void add_plain_tops(engine::Surface& surface, std::span<const engine::InstancesNode::Instance> tops,
                    bool simple = false);

// Trunk or branch.
struct Bough {
  engine::Vec3 from, to;
  float thick, thin;  // radii, m
};
void add_bough(engine::Surface& surface, const Bough& bough);

}  // namespace kav
