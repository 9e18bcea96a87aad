// Palms and rocks on the islands.
#pragma once

#include "game/world/kav_world.h"
#include "game/world/show/clearings.h"
#include "game/world/show/prop_batches.h"

namespace kav {

// Rocks are drawn with the ground's own material.
void scatter_props(PropBatches& batches, const World& world, const Clearings& clearings,
                   const engine::MaterialRef& ground);

}  // namespace kav
