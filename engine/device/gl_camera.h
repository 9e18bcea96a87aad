// A camera as the graphics card needs it.
#pragma once

#include "engine/show/scene.h"

namespace engine::gl {

struct Camera {
  Vec3 pos, forward;
  Vec3 right, up;  // as long as half the view is wide and high, one metre ahead
  Mat4 view_projection;
  Vec2 depth_factors;  // a depth d in the frame lies x / (d + y) metres ahead

  Camera(const CameraView& view, double aspect, bool reversed_depth);
};

}  // namespace engine::gl
