// The foam about ships that sail: a ribbon of churned water behind each, which widens and fades, and the wave that she
// pushes aside. The graphics card works out all of it from where she passed, and when.
#pragma once

#include "engine/show/scene.h"

namespace kav {

// A place that a ship's stern has passed.
struct WakePoint {
  engine::Vec2 pos{0.0f}, ahead{0.0f, 1.0f};
  double strength = 0.0;  // share of her full speed
  double time = 0.0;      // of the waves
};

// For programs that lay it onto the waves by themselves: it has no places but those in uv, from (0, 0) to (1, 1).
engine::MeshRef water_grid(std::uint32_t columns, std::uint32_t rows);

class Wakes {
 public:
  explicit Wakes(engine::Node& parent);

  // As many stretches as there may be at once, and how far from the camera new ones are left out. A new capacity
  // clears them all.
  void set_limits(int capacity, double draw_r);

  // A stretch of ribbon between two points of one ship. `tint`, from 0 to 3, goes by the look of her hull.
  void add(const WakePoint& from, const WakePoint& to, double half_beam, int tint = 0);
  // The foam about the ship herself, for this frame: from the last point to her stern, and from there to her bow.
  void surround(const WakePoint& last, const WakePoint& stern, double half_beam, double length, int tint = 0);

  void frame(double wave_time, const engine::Vec3& camera);  // drops what has faded

  double time() const { return _time; }
  std::span<const engine::InstancesNode::Instance> stretches() const { return _ribbons.instances; }  // oldest first

 private:
  bool is_seen(const WakePoint& point) const;

  engine::InstancesNode &_ribbons, &_hulls;
  std::size_t _capacity = 0;
  double _draw_r = 0.0;
  double _time = 0.0;
  engine::Vec2 _camera{0.0f};
};

}  // namespace kav
