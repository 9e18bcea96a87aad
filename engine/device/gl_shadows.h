// What the sun doesn't reach, as one or two depth maps seen from it: the nearer one is finer.
#pragma once

#include "engine/device/gl_meshes.h"
#include "engine/device/gl_programs.h"

namespace engine::gl {

class Shadows {
 public:
  struct Maps {
    int count = 0;
    double split = 0.0, blend = 0.0;                         // m from the camera; m before it in which both are seen
    std::array<Mat4, 2> from_world{Mat4(1.0f), Mat4(1.0f)};  // to places and depths from 0 to 1
    Vec2 texel_size{0.0f};                                   // m
  };

  // Leaves the maps bound for all programs.
  Maps draw(const Scene& scene, double aspect, const DrawList& list, Programs& programs, Meshes& meshes,
            FrameFigures& figures);

 private:
  void make_room(int size, int count);

  TextureId _maps;
  FramebufferId _frame;
  int _size = 0, _count = 0;
};

}  // namespace engine::gl
