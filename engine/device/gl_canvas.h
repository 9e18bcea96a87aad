// Draws a canvas over what stands in the window. Its own programs get kav/shaders/canvas.glsl.
#pragma once

#include "engine/device/gl_programs.h"
#include "engine/show/canvas.h"
#include "engine/show/renderer.h"

namespace engine::gl {

class CanvasPainter {
 public:
  CanvasPainter();

  // Into the framebuffer that is bound, which has this size.
  void draw(const CanvasList& canvas, const Vec2& size, Programs& programs, Textures& textures, FrameFigures& figures);

 private:
  void upload(const CanvasList& canvas);
  bool use_program(const CanvasList::Look& look, const Vec2& size, Programs& programs, Textures& textures) const;

  const Params _none;
  // Taken in turn, since the card may still be reading the last ones. Their memory is kept: new memory costs more than
  // all the drawing.
  struct Room {
    VertexArrayId array;
    BufferId vertices, indices;
    std::size_t vertex_bytes = 0, index_bytes = 0;
  };
  std::array<Room, 3> _rooms;
  std::size_t _turn = 0;
};

}  // namespace engine::gl
