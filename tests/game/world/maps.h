// Seas laid out by hand: plain round islands, each a place and a radius.
#pragma once

#include "game/world/kav_world.h"

namespace kav {

inline WorldMap map_with(Mode mode, const std::vector<std::pair<engine::Vec2, double>>& islands) {
  WorldMap map;
  map.mode = mode;
  map.radius = mode_row(mode).radius;
  for (const auto& [pos, radius] : islands) {
    IslandInfo island;
    island.pos = pos;
    island.radius = radius;
    island.index = static_cast<int>(map.islands.size());
    map.islands.push_back(island);
  }
  return map;
}

}  // namespace kav
