// What a player's account takes from the build and the command line.
#pragma once

#include "game/account/account.h"
#include "game/match/launch_options.h"
#include "game/online/online_prefs.h"

namespace kav {

// There are accounts on the build's own server, and on a service that a build which isn't released was given.
Account::Setup account_setup(const LaunchOptions& options, const engine::Files& files, const ServerChoice& server);

// Whether the service can be reached and a captain made there, or deleted again, on a device of its own. Tells how it
// went and returns the program's exit code.
int run_account_probe(Account& account, const engine::Clock& clock, bool deletes);

}  // namespace kav
