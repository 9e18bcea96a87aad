// Names for captains who have none yet.
#pragma once

#include "engine/clock.h"
#include "game/net/messages.h"  // LONGEST_NAME, which the service has to know

namespace kav {

std::string new_captain_name(const engine::Clock& clock);

}  // namespace kav
