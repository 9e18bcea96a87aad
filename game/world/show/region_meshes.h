// Meshes that cover the whole map, cut into squares: few draw calls, and what lies behind the camera is left out.
#pragma once

#include <map>
#include <string_view>

#include "engine/show/scene.h"
#include "game/world/kav_island.h"

namespace kav {

class RegionMeshes {
 public:
  static constexpr double SIDE_M = 1400.0;

  // Of the region in which the island's centre lies.
  engine::Surface& surface_for(const IslandInfo& island);

  // Puts one mesh for each region under `parent`, named after the region's column and row, and forgets them.
  void build(engine::Node& parent, std::string_view name, const engine::MaterialRef& material, double range_end = 0.0);

 private:
  std::map<std::pair<int, int>, engine::Surface> _surfaces;
};

}  // namespace kav
