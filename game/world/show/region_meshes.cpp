#include "game/world/show/region_meshes.h"

#include <fmt/format.h>

namespace kav {

engine::Surface& RegionMeshes::surface_for(const IslandInfo& island, std::size_t detail) {
  const glm::ivec2 square(glm::floor(island.pos / static_cast<float>(SIDE_M)));
  return _regions[{island.large ? island.index : -1, square.x, square.y}].at(detail);
}

void RegionMeshes::build(PropBatches& batches, std::string_view name, const engine::MaterialRef& material,
                         std::vector<PropBatches::Detail> details) {
  const auto mesh_of = [&](engine::Surface& surface) {
    std::vector<engine::Surface> surfaces;  // an initializer list would copy the vertices
    surfaces.push_back(std::move(surface));
    surfaces.back().material = material;
    return std::make_shared<engine::Mesh>(std::move(surfaces));
  };
  for (auto& [place, surfaces] : _regions) {
    for (std::size_t i = 0; i < details.size(); ++i) details[i].mesh = mesh_of(surfaces[i]);
    details.front().simple = surfaces.back().indices.empty() ? nullptr : mesh_of(surfaces.back());
    const PropBatches::Kind& kind =
        batches.define({fmt::format("{}_{}_{}", name, std::get<1>(place), std::get<2>(place)), details});
    batches.add_patch(kind, std::vector<PropBatches::Thing>(1), details.front().mesh->bounds());
  }
  _regions.clear();
}

}  // namespace kav
