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
  bool use_program(const CanvasList::Look& look, const Vec2& size, Programs& programs, Textures& textures) const;

  const Params _none;
  VertexArrayId _array;
  BufferId _vertices, _indices;
};

}  // namespace engine::gl
