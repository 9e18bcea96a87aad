// The values of a frame that every program reads: the block "Frame" of kav/shaders/common.glsl.
#pragma once

#include "engine/device/gl_camera.h"
#include "engine/device/gl_shadows.h"

namespace engine::gl {

class FrameValues {
 public:
  void update(const Scene& scene, const Camera& camera, const Vec2& frame_size, const Shadows::Maps& shadows);

 private:
  BufferId _buffer;
};

}  // namespace engine::gl
