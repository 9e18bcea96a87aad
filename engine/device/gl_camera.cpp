/*
 * Turns a camera's place, direction and angle of view into the matrix and vectors that drawing
 * needs, for either direction of depth.
 */
#include "engine/device/gl_camera.h"

#include <glm/gtc/matrix_transform.hpp>

namespace engine::gl {

Camera::Camera(const CameraView& view, double aspect, bool reversed_depth) : forward(normalized(view.forward)) {
  const double half_height = std::tan(radians(view.fov_deg) / 2.0);
  const Vec3 unit_right = normalized(glm::cross(forward, view.up)), unit_up = glm::cross(unit_right, forward);
  // The shift is applied along unit vectors, before they are scaled to the view, so it counts in
  // metres.
  pos = view.pos + unit_right * view.shift.x + unit_up * view.shift.y;
  right = unit_right * static_cast<float>(half_height * aspect);
  up = unit_up * static_cast<float>(half_height);

  Mat4 projection = glm::perspectiveRH_NO(radians(view.fov_deg), aspect, view.near, view.far);
  if (reversed_depth) {
    projection[2][2] = static_cast<float>(view.near / (view.far - view.near));
    projection[3][2] = static_cast<float>(view.near * view.far / (view.far - view.near));
  }
  const double range = view.far - view.near, sign = reversed_depth ? 1.0 : -1.0;
  // With near 1, far 101 and reversed depth this gives 1.01 and 0.01: depth 1 lies 1.01 / 1.01 = 1
  // metre ahead, depth 0 lies 101.
  depth_factors = {sign * view.near * view.far / range, sign * (reversed_depth ? view.near : view.far) / range};
  view_projection = projection * glm::lookAt(pos, pos + forward, unit_up);
}

}  // namespace engine::gl
