// Palms, rocks, and what stands about the huts.
#pragma once

#include "game/appearance/show/loot_meshes.h"
#include "game/world/show/clearings.h"
#include "game/world/show/island_style.h"
#include "game/world/show/island_textures.h"
#include "game/world/show/prop_batches.h"

namespace kav {

void scatter_props(PropBatches& batches, const World& world, std::span<const IslandStyle> styles,
                   const Clearings& clearings, const IslandTextures& textures);

// Barrels and crates, and the huts of villages.
void furnish_huts(PropBatches& batches, const World& world, std::span<const Hut> huts, const LootMeshes& meshes);

}  // namespace kav
