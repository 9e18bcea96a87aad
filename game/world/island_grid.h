// The islands as bare circles, found by place. Asked for every ship many times in a step.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/maths.h"
#include "game/world/island.h"

namespace kav {

struct IslandCircle {
  engine::Vec2 pos;
  double radius;
  int index;
};

class IslandGrid {
 public:
  static constexpr double CELL = 200.0;  // metres
  static constexpr double MARGIN = 40.0;

  // An island is found from `margin` outside its circle.
  IslandGrid(double map_radius, const std::vector<IslandInfo>& islands, double margin = MARGIN);

  int side() const { return _side; }  // in cells

  // The islands that may lie within the margin of a point, in ascending order of their indices.
  std::span<const IslandCircle> near(const engine::Vec2& point) const {
    const double column = (point.x + _half) / CELL, row = (point.y + _half) / CELL;
    // Asked so that a point which is not a number lies outside.
    if (!(column >= 0.0 && column < _side && row >= 0.0 && row < _side)) return {};
    const int cell = static_cast<int>(row) * _side + static_cast<int>(column);
    return {_circles.data() + _starts[cell], _circles.data() + _starts[cell + 1]};
  }

 private:
  double _half;  // the grid reaches from −_half to _half
  int _side;
  std::vector<std::uint32_t> _starts;  // where each cell's circles begin, and the end of the last
  std::vector<IslandCircle> _circles;  // cell after cell
};

}  // namespace kav
