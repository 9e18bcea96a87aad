// The foam that ships leave behind them: marks on the water, which the graphics card spreads and fades.
#pragma once

#include "engine/show/scene.h"

namespace kav {

class Wakes {
 public:
  Wakes(engine::Node& parent, engine::TextureRef foam);

  // As many marks as there may be at once, and how far from the camera new ones are left out. A new capacity clears
  // them all.
  void set_limits(int capacity, double draw_r);

  // Beside the ship's stern, along its way. `strength` is the share of its full speed, `tint` the look of its hull.
  void add(const engine::Vec3& pos, const engine::Vec3& direction, double strength, int tint);
  void frame(double wave_time, const engine::Vec3& camera);  // drops what has faded

  std::span<const engine::InstancesNode::Instance> marks() const { return _node.instances; }  // the oldest first

 private:
  engine::InstancesNode& _node;
  std::size_t _capacity = 0;
  double _draw_r = 0.0;
  double _time = 0.0;
  engine::Vec2 _camera{0.0f};
};

}  // namespace kav
