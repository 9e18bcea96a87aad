// The islands' ground as it is drawn: at the very heights that the rules know.
//
// It goes on for a while under water, which shows it.
#pragma once

#include <vector>

#include "game/world/kav_world.h"
#include "game/world/show/island_style.h"
#include "game/world/show/island_textures.h"
#include "game/world/show/prop_batches.h"

namespace kav {

// The distances from the centre, as shares of the shore radius, at which the ground has vertices. They lie close
// together where the beach ends, for a crisp line between sand and green.
std::vector<double> terrain_rings(const IslandInfo& island);

// Adds an island's ground to a surface, as kav_terrain.glsl reads it:
// - color: how light the island's stone is, and how much grass, rock and jungle there is;
// - uv: metres inland of the waterline, and metres inland of the beach.
// `coarse`: for whoever sees it from afar, 1, or from farther still, 2.
void add_ground(const IslandInfo& island, const IslandStyle& style, engine::Surface& surface, int coarse = 0);

void build_terrain(PropBatches& batches, const World& world, std::span<const IslandStyle> styles,
                   const IslandTextures& textures);

}  // namespace kav
