// What grows on the islands, but for the palms: treetops side by side over the hills, bushes and ferns along the
// beaches and on the meadows.
//
// Seen from far the treetops are one mesh for each part of the map, of plain domes. The leaves of what is near lie
// around them.
#pragma once

#include "game/world/show/clearings.h"
#include "game/world/show/island_style.h"
#include "game/world/show/island_textures.h"
#include "game/world/show/prop_batches.h"

namespace kav {

void build_jungle(PropBatches& batches, const World& world, std::span<const IslandStyle> styles,
                  const Clearings& clearings, const IslandTextures& textures);

}  // namespace kav
