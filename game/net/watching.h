// Which ship a captain sees when he has lost his own: client and server come to the same.
#pragma once

#include "game/naval/kav_sim.h"

namespace kav {

// `wanted` is a ship's number, or one of Request's words for it. −1: none floats any more.
int ship_to_watch(const Sim& sim, int own, int now_watched, int wanted);

}  // namespace kav
