#include "engine/device/gl_meshes.h"

#include <cstddef>

namespace engine::gl {
namespace {

// Where the programs find them.
enum Attribute : GLuint { POS, NORMAL, UV, COLOR, FIRST_OF_INSTANCE, AFTER_LAST = FIRST_OF_INSTANCE + 4 };

const void* at_byte(std::size_t offset) { return reinterpret_cast<const void*>(offset); }

void attribute(Attribute index, GLint numbers, std::size_t offset) {
  glEnableVertexAttribArray(index);
  glVertexAttribPointer(index, numbers, GL_FLOAT, GL_FALSE, sizeof(Vertex), at_byte(offset));
}

}  // namespace

void Meshes::begin_frame(double seconds, const std::vector<InstanceData>& instances) {
  _copies.next_frame(seconds);
  glBindBuffer(GL_ARRAY_BUFFER, _instances.id());  // and stays bound: draw() points into it
  const auto bytes = static_cast<GLsizeiptr>(instances.size() * sizeof(InstanceData));
  glBufferData(GL_ARRAY_BUFFER, bytes, instances.data(), GL_STREAM_DRAW);
}

Meshes::SurfaceCopy Meshes::upload(const Surface& surface) const {
  SurfaceCopy copy;
  copy.count = static_cast<GLsizei>(surface.indices.size());
  glBindVertexArray(copy.array.id());
  glBindBuffer(GL_ARRAY_BUFFER, copy.vertices.id());
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(surface.vertices.size() * sizeof(Vertex)),
               surface.vertices.data(), GL_STATIC_DRAW);
  attribute(POS, 3, offsetof(Vertex, pos));
  attribute(NORMAL, 3, offsetof(Vertex, normal));
  attribute(UV, 2, offsetof(Vertex, uv));
  attribute(COLOR, 4, offsetof(Vertex, color));
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, copy.indices.id());
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(surface.indices.size() * sizeof(std::uint32_t)),
               surface.indices.data(), GL_STATIC_DRAW);
  for (GLuint index = FIRST_OF_INSTANCE; index < AFTER_LAST; ++index) {
    glEnableVertexAttribArray(index);
    glVertexAttribDivisor(index, 1);
  }
  glBindBuffer(GL_ARRAY_BUFFER, _instances.id());
  return copy;
}

void Meshes::draw(const DrawCall& call, FrameFigures& figures) {
  auto [surfaces, made] = _copies.at(call.mesh->id());
  if (made) {
    for (const Surface& surface : call.mesh->surfaces()) surfaces.push_back(upload(surface));
  }
  const SurfaceCopy& surface = surfaces[call.surface];
  glBindVertexArray(surface.array.id());
  for (GLuint row = 0; row < 4; ++row) {
    glVertexAttribPointer(FIRST_OF_INSTANCE + row, 4, GL_FLOAT, GL_FALSE, sizeof(InstanceData),
                          at_byte(call.first * sizeof(InstanceData) + row * sizeof(Vec4)));
  }
  const auto instances = static_cast<GLsizei>(call.count);
  glDrawElementsInstanced(GL_TRIANGLES, surface.count, GL_UNSIGNED_INT, nullptr, instances);
  ++figures.draw_calls;
  figures.triangles += static_cast<long>(surface.count / 3) * instances;
}

}  // namespace engine::gl
