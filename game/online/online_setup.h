// What online play takes from the machine, the build and the command line.
#pragma once

#include "engine/files.h"
#include "game/match/launch_options.h"
#include "game/online/online_flow.h"

namespace kav {

// `input`: "touch", "pad" or "mouse".
OnlineFlow::Setup online_setup(const LaunchOptions& options, const engine::Files& files, std::string_view system,
                               std::string_view input);

}  // namespace kav
