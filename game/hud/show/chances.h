// What a captain had better notice, for hints.
#pragma once

#include "game/naval/kav_sim.h"
#include "game/world/kav_world.h"

namespace kav {

bool races_at_shore(const Ship& ship, std::span<const IslandInfo> islands);
// One of his cannons on that side is loaded, and somebody in sight is within its range.
bool has_broadside(const Sim& sim, const Ship& ship, Side side);

}  // namespace kav
