// What a ship still needs for its next level, in words and as a share.
#pragma once

#include "game/rules/kav_rules.h"

namespace kav {

int slots_left(const LevelUpProgress& progress);  // to fill or to improve
double level_up_share(const ShipState& ship);     // of them done; 1 at the highest level
std::string upgrade_text(const LevelUpProgress& progress);
std::string rule_note(const LevelUpProgress& progress, std::string_view mode);  // where a mode asks for less

}  // namespace kav
