// A camera as the graphics card needs it.
#pragma once

#include "engine/show/scene.h"

namespace engine::gl {

struct Camera {
  Vec3 pos, forward;
  Vec3 right, up;  // as long as half the view is wide and high, one metre ahead
  Mat4 view_projection;

  // With `reversed_depth` depths run from 1 at the near end to 0, not from −1 to 1. Reals are finest near 0, which
  // makes up for all the room that perspective gives to what is near.
  Camera(const CameraView& view, double aspect, bool reversed_depth);
};

}  // namespace engine::gl
