// Meshes on the graphics card, and the one call that draws many things of a kind.
#pragma once

#include "engine/device/gl.h"
#include "engine/device/gl_cache.h"
#include "engine/show/draw_list.h"
#include "engine/show/renderer.h"

namespace engine::gl {

class Meshes {
 public:
  // The instances of this frame, to which the calls drawn after it refer.
  void begin_frame(double seconds, const std::vector<InstanceData>& instances);
  void draw(const DrawCall& call, FrameFigures& figures);

 private:
  struct SurfaceCopy {
    VertexArrayId array;
    BufferId vertices, indices;
    GLsizei count = 0;
  };
  SurfaceCopy upload(const Surface& surface) const;

  Cache<std::vector<SurfaceCopy>> _copies;
  BufferId _instances;
};

}  // namespace engine::gl
