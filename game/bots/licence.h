// Whom a captain may attack at this hour. Early in a match bots leave each other alone; then they take the weak,
// later anybody, and in the end they look for the last survivors.
#pragma once

#include "game/bots/guild.h"

namespace kav::bots {

Licence licence_now(const Guild& guild, const Brain& b);

}  // namespace kav::bots
