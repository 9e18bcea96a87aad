#pragma once

#include "engine/show/scene.h"
#include "game/rules/kav_config.h"

namespace kav {

// How many times nearer things look through a spyglass; 1 without one. What is left out far away, or drawn simply,
// is so at this many times the distance.
inline double magnification(const engine::CameraView& view) {
  const auto half_width = [](double fov_deg) { return std::tan(engine::radians(0.5 * fov_deg)); };
  return std::max(1.0, half_width(CAMERA.fov) / half_width(view.fov_deg));
}

}  // namespace kav
