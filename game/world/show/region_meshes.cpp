#include "game/world/show/region_meshes.h"

#include <fmt/format.h>

namespace kav {

engine::Surface& RegionMeshes::surface_for(const IslandInfo& island) {
  return _surfaces[{static_cast<int>(std::floor(island.pos.x / SIDE_M)),
                    static_cast<int>(std::floor(island.pos.y / SIDE_M))}];
}

void RegionMeshes::build(engine::Node& parent, std::string_view name, const engine::MaterialRef& material,
                         double range_end) {
  for (auto& [region, surface] : _surfaces) {
    std::vector<engine::Surface> surfaces;  // an initializer list would copy the vertices
    surfaces.push_back(std::move(surface));
    auto& node = parent.make<engine::MeshNode>(fmt::format("{}_{}_{}", name, region.first, region.second),
                                               std::make_shared<engine::Mesh>(std::move(surfaces)), material);
    node.range_end = range_end;
  }
  _surfaces.clear();
}

}  // namespace kav
