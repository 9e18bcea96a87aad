// Starts a deck battle at once, for pictures of it and for trying things out.
#pragma once

#include "game/match/match.h"

namespace kav {

// The player boards the nearest ship, which is brought alongside. Both get some crew and arms first.
void force_boarding(Match& match);

}  // namespace kav
