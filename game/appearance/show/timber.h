// Boards and beams as the program `ship` wants them: in uv it reads how far a point is from the two long edges of its
// board, and what those edges are like.
#pragma once

#include "engine/show/mesh.h"

namespace kav {

constexpr float worn_edge(double metres) { return static_cast<float>(metres - 10.0); }  // rubbed pale
constexpr float nook(double metres) { return static_cast<float>(metres - 20.0); }       // where no light gets to
constexpr float PLAIN_EDGE = 1.0f;

constexpr engine::Vec2 PLAIN_EDGES{PLAIN_EDGE, PLAIN_EDGE};

// A box with worn edges.
void beam(engine::MeshBuilder& out, const engine::Vec3& center, const engine::Vec3& size);
// Clockwise from the front, with a worn edge from a to b and another from c to d.
void board(engine::MeshBuilder& out, const engine::Vec3& a, const engine::Vec3& b, const engine::Vec3& c,
           const engine::Vec3& d);

// Adds what was built for the port side, and its mirror image.
void add_to_both_sides(engine::MeshBuilder& out, const engine::Surface& port);

}  // namespace kav
