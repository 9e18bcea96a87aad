// What a captain had better notice, for hints.
#pragma once

#include "game/match/match.h"

namespace kav {

bool races_at_shore(const Ship& ship, std::span<const IslandInfo> islands);
// Whether one of his sides could fire at somebody now; none while nobody in sight is within its range.
std::optional<bool> has_broadside(const Match& match, const Ship& ship);

}  // namespace kav
