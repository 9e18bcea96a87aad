// A place on a ship that an item can fill: the third harpoon, the captain's weapon, the plating.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace kav {

enum class SlotKind : std::uint8_t {
  NONE,
  PORT,            // "p0"
  STARBOARD,       // "s0"
  HARPOON,         // "h0"
  PLATING,         // "plating"
  CREW_ARMOR,      // "crew_armor"
  CAPTAIN_ARMOR,   // "captain_armor"
  SPYGLASS,        // "spyglass"
  CAPTAIN_WEAPON,  // "captain_weapon"
  CREW,            // "crew0"
  CREW_WEAPON,     // "crew0_weapon"
  SUPPLY,          // "shield_small"; the index is the Supply
};

struct SlotKey {
  SlotKind kind = SlotKind::NONE;
  int index = 0;

  bool operator==(const SlotKey&) const = default;
};

std::string to_text(SlotKey key);  // "" for none

}  // namespace kav
