#include "game/world/island_grid.h"

namespace kav {

constexpr double OUTSIDE = 400.0;  // metres of sea beyond the map that the grid covers

IslandGrid::IslandGrid(double map_radius, const std::vector<IslandInfo>& islands, double margin)
    : _half(map_radius + OUTSIDE), _side(static_cast<int>(std::ceil(2.0 * _half / CELL))) {
  const auto line_of = [&](double coordinate) {
    return static_cast<int>(engine::clamp(std::floor((coordinate + _half) / CELL), 0.0, _side - 1.0));
  };
  std::vector<std::vector<IslandCircle>> cells(_side * _side);
  for (const IslandInfo& island : islands) {
    const double reach = island.radius + margin;
    for (int row = line_of(island.pos.y - reach); row <= line_of(island.pos.y + reach); ++row) {
      for (int column = line_of(island.pos.x - reach); column <= line_of(island.pos.x + reach); ++column) {
        cells[row * _side + column].push_back({island.pos, island.radius, island.index});
      }
    }
  }
  for (const auto& cell : cells) {
    _starts.push_back(_circles.size());
    _circles.insert(_circles.end(), cell.begin(), cell.end());
  }
  _starts.push_back(_circles.size());
}

}  // namespace kav
