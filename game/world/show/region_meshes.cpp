#include "game/world/show/region_meshes.h"

#include <fmt/format.h>

namespace kav {

engine::Surface& RegionMeshes::surface_for(const IslandInfo& island, std::size_t detail) {
  const std::pair region{static_cast<int>(std::floor(island.pos.x / SIDE_M)),
                         static_cast<int>(std::floor(island.pos.y / SIDE_M))};
  return _regions[region].at(detail);
}

void RegionMeshes::build(PropBatches& batches, std::string_view name, const engine::MaterialRef& material,
                         std::vector<PropBatches::Detail> details) {
  for (auto& [region, surfaces] : _regions) {
    for (std::size_t i = 0; i < details.size(); ++i) {
      std::vector<engine::Surface> surface;  // an initializer list would copy the vertices
      surface.push_back(std::move(surfaces[i]));
      surface.back().material = material;
      details[i].mesh = std::make_shared<engine::Mesh>(std::move(surface));
    }
    const PropBatches::Kind& kind =
        batches.define({fmt::format("{}_{}_{}", name, region.first, region.second), details});
    batches.add_patch(kind, std::vector<PropBatches::Thing>(1), details.front().mesh->bounds());
  }
  _regions.clear();
}

}  // namespace kav
