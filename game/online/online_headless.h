// An online captain without a display.
#pragma once

#include "game/online/online_setup.h"

namespace kav {

// Joins and plays as the options ask for, one match at least, in real time. Returns the program's exit code.
int run_online(const LaunchOptions& options, OnlineFlow::Setup setup, const Models& models, engine::Network& network,
               const engine::Clock& clock, Account* account);

}  // namespace kav
