/*
 * Uploads a canvas's vertices and indices whole, then draws them batch by batch in list order, so
 * that later batches lie over earlier ones. Each batch picks its program, blending, pictures and
 * clip, and takes the next run of the shared index list. The depth test and culling are switched
 * off and stay off afterwards.
 */
#include "engine/device/gl_canvas.h"

#include <cstddef>

namespace engine::gl {
namespace {

using Vertex = CanvasList::Vertex;

const void* at_byte(std::size_t offset) { return reinterpret_cast<const void*>(offset); }

// Records the buffer bound to GL_ARRAY_BUFFER at this moment as the source, so the vertices must
// be bound before.
void attribute(GLuint index, GLint numbers, GLenum type, GLboolean to_one, std::size_t offset) {
  glEnableVertexAttribArray(index);
  glVertexAttribPointer(index, numbers, type, to_one, sizeof(Vertex), at_byte(offset));
}

template <class T>
void fill(GLenum target, const std::vector<T>& list) {
  // Hands over new storage on each call, so the driver needn't wait for draws that still read the
  // old contents.
  glBufferData(target, static_cast<GLsizeiptr>(list.size() * sizeof(T)), list.data(), GL_STREAM_DRAW);
}

void set_blending(Blend blend) {
  glEnable(GL_BLEND);
  switch (blend) {
    case Blend::ADD:
      return glBlendFunc(GL_ONE, GL_ONE);
    case Blend::MULTIPLY:
      // Gives under × colour + under × (1 − opacity), so where the item is fully transparent, what
      // lies below stays as it was.
      return glBlendFunc(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA);
    default:  // colours are multiplied by their opacity already
      return glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  }
}

// From the window's lowest row on, as the card counts.
void clip_to(const std::optional<Rect>& clip, const Vec2& size) {
  if (!clip) return glDisable(GL_SCISSOR_TEST);
  const Rect seen = Rect{{0.0f, 0.0f}, size}.common(*clip);
  // Both edges are rounded, not the size, so neighbouring clips that share an edge neither gap nor
  // overlap.
  const Vec2 from = glm::round(seen.pos), to = glm::round(seen.end());
  glEnable(GL_SCISSOR_TEST);
  // In a window 720 high, a clip from 100 down to 150 starts at row 720 − 150 = 570 and is 50
  // high.
  glScissor(static_cast<GLint>(from.x), static_cast<GLint>(size.y - to.y), static_cast<GLsizei>(to.x - from.x),
            static_cast<GLsizei>(to.y - from.y));
}

}  // namespace

CanvasPainter::CanvasPainter() {
  glBindVertexArray(_array.id());
  glBindBuffer(GL_ARRAY_BUFFER, _vertices.id());
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indices.id());
  attribute(0, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, pos));
  attribute(1, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
  // The 16-bit numbers reach the program as 0 to 1, while the picture's bytes below keep their
  // values as whole-numbered floats.
  attribute(2, 4, GL_UNSIGNED_SHORT, GL_TRUE, offsetof(Vertex, paint));
  attribute(3, 2, GL_UNSIGNED_BYTE, GL_FALSE, offsetof(Vertex, picture));
}

void CanvasPainter::draw(const CanvasList& canvas, const Vec2& size, Programs& programs, Textures& textures,
                         FrameFigures& figures) {
  if (canvas.empty()) return;
  glBindVertexArray(_array.id());
  // The vertex array remembers its index buffer but not this binding, which the upload below
  // needs.
  glBindBuffer(GL_ARRAY_BUFFER, _vertices.id());
  fill(GL_ARRAY_BUFFER, canvas.vertices);
  fill(GL_ELEMENT_ARRAY_BUFFER, canvas.indices);
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);

  std::size_t first = 0;
  for (const CanvasList::Batch& batch : canvas.batches) {
    // Moved on before anything is skipped, or the batches after a skipped one would draw its
    // indices.
    const std::size_t start = first;
    first += batch.indices;
    if (batch.indices == 0 || !use_program(batch.look, size, programs, textures)) continue;
    for (std::size_t i = 0; i < batch.pictures.size(); ++i) {
      textures.bind_picture(batch.pictures[i].get(), FIRST_PICTURE + static_cast<int>(i));
    }
    clip_to(batch.look.clip, size);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.indices), GL_UNSIGNED_INT,
                   at_byte(start * sizeof(std::uint32_t)));
    ++figures.draw_calls;
    figures.triangles += static_cast<long>(batch.indices / 3);
  }
  // Left on, it would also cut off later clears and draws.
  glDisable(GL_SCISSOR_TEST);
}

// False when it has errors.
bool CanvasPainter::use_program(const CanvasList::Look& look, const Vec2& size, Programs& programs,
                                Textures& textures) const {
  const Material* const material = look.material.get();
  const bool own = material && !material->standard();
  Program* const program = programs.find(own ? material->program() : "canvas/plain", Programs::Kind::CANVAS);
  if (!program) return false;
  program->use();
  if (own) {
    program->fill(material->params, material->common ? *material->common : _none, textures);
    // The inverse leads from the canvas back to the item's own coordinates, so a material can tell
    // where in the item a pixel lies.
    const Transform2 into = look.placed.inverse();
    program->set("item_axes", Vec4(into.x, into.y));
    program->set("item_origin", into.origin);
    program->set("item_size", look.size);
  }
  program->set("screen_size", size);
  set_blending(material ? material->blend : Blend::ALPHA);
  return true;
}

}  // namespace engine::gl
