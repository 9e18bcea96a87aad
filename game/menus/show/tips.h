// What a captain may learn while a match loads.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/controls/show/key_names.h"
#include "game/rules/kav_config.h"

namespace kav {

std::vector<std::string> tips_list(std::optional<Mode> mode, const KeyNames& keys);

std::string loot_tip(const KeyNames& keys);
std::string crate_tip(std::optional<Mode> mode);
// By level 1 to 4: how likely a crate's best item has it.
ByLevel<double> crate_best_shares(LootTable table);

}  // namespace kav
