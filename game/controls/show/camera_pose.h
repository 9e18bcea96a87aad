// Where a ship is drawn, and where a camera stands and looks.
#pragma once

#include "engine/exact.h"

namespace kav {

// Between its last two steps, on the sea plane.
struct ShipPose {
  engine::Vec2 pos{0.0f};
  double yaw = 0.0;
};

// The horizon is always level.
struct CameraPose {
  engine::Vec3 pos{0.0f};
  double yaw = 0.0, pitch = 0.0;  // radians; up is positive

  engine::Vec3 forward() const {
    const auto flat = static_cast<float>(engine::exact::cos(pitch));
    return engine::on_sea(engine::exact::heading(yaw) * flat, engine::exact::sin(pitch));
  }
};

// Looks at a point from a distance away, measured on the sea plane, and a height above it.
inline CameraPose looking_at(const engine::Vec3& point, double yaw, double distance, double height) {
  const engine::Vec2 back = engine::exact::heading(yaw) * static_cast<float>(-distance);
  return {point + engine::on_sea(back, height), yaw, -engine::exact::atan2(height, distance)};
}

// From where a deck battle is seen, and to where.
struct BattleSight {
  engine::Vec3 eye{0.0f}, point{0.0f};
  double fov_deg = 0.0;
};

}  // namespace kav
