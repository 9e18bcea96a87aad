// A match on its own, without a display: bots sail every ship, and time runs as fast as it can.
#pragma once

#include "engine/clock.h"
#include "game/match/launch_options.h"
#include "game/naval/kav_models.h"

namespace kav {

// Runs the match that the options ask for and prints how it ended. Returns the program's exit code.
int run_headless(const LaunchOptions& options, const Models& models, const engine::Clock& clock);

}  // namespace kav
