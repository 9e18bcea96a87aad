// A place on a ship that an item can fill: the third harpoon, the captain's weapon, the plating.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "game/rules/words.h"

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

// Of what a ship has one each: its level; 0 is none.
struct Gear {
  int plating = 0, crew_armor = 0, captain_armor = 0, spyglass = 0;

  bool operator==(const Gear&) const = default;
};
struct GearSlot {
  SlotKind slot;
  ItemType item;
  int Gear::*level;
};
inline constexpr std::array<GearSlot, index_of(ItemType::SHIELD_SMALL) - index_of(ItemType::HULL_PLATING)> GEAR =
    std::to_array<GearSlot>({{SlotKind::PLATING, ItemType::HULL_PLATING, &Gear::plating},
                             {SlotKind::CREW_ARMOR, ItemType::CREW_ARMOR, &Gear::crew_armor},
                             {SlotKind::CAPTAIN_ARMOR, ItemType::CAPTAIN_ARMOR, &Gear::captain_armor},
                             {SlotKind::SPYGLASS, ItemType::SPYGLASS, &Gear::spyglass}});

}  // namespace kav
