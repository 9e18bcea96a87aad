/*
 * Adds boxes and boards to a mesh and writes into uv how far each corner is from the two long
 * edges. Both helpers add their geometry first and then overwrite the uv of the vertices just
 * added, so they rely on four vertices to a face.
 */
#include "game/appearance/show/timber.h"

#include <glm/gtc/matrix_transform.hpp>

namespace kav {

void beam(engine::MeshBuilder& out, const engine::Vec3& center, const engine::Vec3& size) {
  std::vector<engine::Vertex>& vertices = out.vertices();
  const std::size_t first = vertices.size();
  out.box(center, size);
  for (std::size_t face = first; face < vertices.size(); face += 4) {
    const float width = glm::distance(vertices[face].pos, vertices[face + 1].pos);
    const float height = glm::distance(vertices[face].pos, vertices[face + 3].pos);
    for (std::size_t i = face; i < face + 4; ++i) {
      engine::Vec2& uv = vertices[i].uv;  // from 0 to 1 across the face
      // The long edges lie across the shorter side. On a face 0.14 by 0.9, a corner on one edge
      // gets -10 and -9.86, and one on the other edge the reverse.
      const float across = width < height ? uv.x * width : uv.y * height;
      uv = {worn_edge(across), worn_edge(std::min(width, height) - across)};
    }
  }
}

void board(engine::MeshBuilder& out, const engine::Vec3& a, const engine::Vec3& b, const engine::Vec3& c,
           const engine::Vec3& d) {
  out.quad(a, b, c, d);
  const float width = glm::distance(a, d);
  const engine::Vec2 above(worn_edge(0.0), worn_edge(width)), below(worn_edge(width), worn_edge(0.0));
  for (std::size_t i = 0; i < 4; ++i) out.vertices()[out.vertices().size() - 4 + i].uv = i < 2 ? above : below;
}

// Mirrors at x = 0. Afterwards the builder's colour is all ones and its transform the identity,
// whatever they were before.
void add_to_both_sides(engine::MeshBuilder& out, const engine::Surface& port) {
  out.color = engine::Vec4(1.0f);
  out.add(port);
  out.transform = glm::scale(engine::Mat4(1.0f), engine::Vec3(-1.0f, 1.0f, 1.0f));
  out.add(port);
  out.transform = engine::Mat4(1.0f);
}

}  // namespace kav
