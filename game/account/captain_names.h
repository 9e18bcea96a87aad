// Names for captains who have none yet.
#pragma once

#include <string>

#include "engine/clock.h"

namespace kav {

std::string new_captain_name(const engine::Clock& clock);

}  // namespace kav
