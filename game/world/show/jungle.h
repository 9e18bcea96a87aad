// The jungle: treetops side by side over the islands' hills, and bushes along the beaches.
//
// Seen from far it is one mesh for each part of the map, of plain domes. The leaves of what is near lie around them.
#pragma once

#include "game/world/kav_world.h"
#include "game/world/show/clearings.h"
#include "game/world/show/island_textures.h"
#include "game/world/show/prop_batches.h"

namespace kav {

void build_jungle(PropBatches& batches, const World& world, const Clearings& clearings, const IslandTextures& textures);

}  // namespace kav
