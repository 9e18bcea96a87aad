// Meshes that cover the whole map, cut into squares: few draw calls, and what lies behind the camera is left out. Large
// islands have meshes of their own.
#pragma once

#include <map>
#include <string_view>

#include "game/world/show/prop_batches.h"

namespace kav {

class RegionMeshes {
 public:
  static constexpr double SIDE_M = 800.0;

  static constexpr std::size_t MOST_DETAILS = 3;

  // Of the square in which the island's centre lies.
  engine::Surface& surface_for(const IslandInfo& island, std::size_t detail = 0);

  // What takes the nearest detail's place where the quality setting asks for it.
  engine::Surface& simple_surface_for(const IslandInfo& island) { return surface_for(island, MOST_DETAILS); }

  // Makes each region a batch, named after its column and row, and forgets them. The details come without meshes and
  // materials.
  void build(PropBatches& batches, std::string_view name, const engine::MaterialRef& material,
             std::vector<PropBatches::Detail> details);

 private:
  using Place = std::tuple<int, int, int>;  // a large island or −1, and the square
  std::map<Place, std::array<engine::Surface, MOST_DETAILS + 1>> _regions;
};

}  // namespace kav
