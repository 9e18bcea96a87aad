// The kinds that the whole game shares, and the one table of words for each: the text by which a kind is
// known in files, options, on the wire and in logs.
#pragma once

#include <string_view>

#include "engine/kinds.h"

namespace kav {

using engine::index_of, engine::kind_of;

enum class Mode { BR, QUICK, PRACTICE, HARBOR, TUTORIAL };
inline constexpr engine::Words<Mode> MODE_WORDS{"br", "quick", "practice", "harbor", "tutorial"};

enum class Controller { BOT, PLAYER, TUTOR };
inline constexpr engine::Words<Controller> CONTROLLER_WORDS{"bot", "player", "tutor"};

enum class ItemType {
  CANNON,
  HARPOON,
  CREWMATE,
  REVOLVER,
  RIFLE,
  HULL_PLATING,  // gear, from here to the spyglass
  CREW_ARMOR,
  CAPTAIN_ARMOR,
  SPYGLASS,
  SHIELD_SMALL,
  SHIELD_BIG,
  REPAIR_SMALL,
  REPAIR_BIG,  // and the supplies, which come last
};
template <class T>
using ByItem = engine::ByKind<ItemType, T>;
inline constexpr engine::Words<ItemType> ITEM_TYPE_WORDS{
    "cannon",        "harpoon",  "crewmate",     "revolver",   "rifle",        "hull_plating", "crew_armor",
    "captain_armor", "spyglass", "shield_small", "shield_big", "repair_small", "repair_big"};

enum class Supply { SHIELD_SMALL, SHIELD_BIG, REPAIR_SMALL, REPAIR_BIG };
inline constexpr engine::Words<Supply> SUPPLY_WORDS{"shield_small", "shield_big", "repair_small", "repair_big"};

// What a player asks for; the rules pick the supply that serves it.
enum class SupplyAction { SHIELD, REPAIR };
inline constexpr engine::Words<SupplyAction> SUPPLY_ACTION_WORDS{"shield", "repair"};

// What a fighter fights with. A rifle of level 4 is the gold rifle.
enum class Weapon { SWORD, REVOLVER, RIFLE, GOLD_RIFLE };
inline constexpr engine::Words<Weapon> WEAPON_WORDS{"sword", "revolver", "rifle", "gold_rifle"};

enum class Side { PORT, STARBOARD };
inline constexpr engine::Words<Side> SIDE_WORDS{"port", "starboard"};

// How a ship was lost.
enum class Cause { SUNK, BOARDED, STORM, WRECKED };
inline constexpr engine::Words<Cause> CAUSE_WORDS{"sunk", "boarded", "storm", "wrecked"};

// Where items came from.
enum class Source { CACHE, CRATE, BARREL, BOARDING, DEBUG };
inline constexpr engine::Words<Source> SOURCE_WORDS{"cache", "crate", "barrel", "boarding", "debug"};

enum class CacheKind { CHEST, HUT, LARGE, CRATE };
inline constexpr engine::Words<CacheKind> CACHE_KIND_WORDS{"chest", "hut", "large", "crate"};

enum class LootTable { SMALL, LARGE, RICH, QUICK_ISLAND, CRATE, CRATE_EARLY, CRATE_START };
inline constexpr engine::Words<LootTable> LOOT_TABLE_WORDS{"SMALL", "LARGE",       "RICH",       "QUICK_ISLAND",
                                                           "CRATE", "CRATE_EARLY", "CRATE_START"};

enum class L4Rule { STRICT, CANNONS };
inline constexpr engine::Words<L4Rule> L4_RULE_WORDS{"strict", "cannons"};

constexpr std::string_view word(Mode m) { return MODE_WORDS[m]; }
constexpr std::string_view word(Controller c) { return CONTROLLER_WORDS[c]; }
constexpr std::string_view word(ItemType t) { return ITEM_TYPE_WORDS[t]; }
constexpr std::string_view word(Supply s) { return SUPPLY_WORDS[s]; }
constexpr std::string_view word(SupplyAction a) { return SUPPLY_ACTION_WORDS[a]; }
constexpr std::string_view word(Weapon w) { return WEAPON_WORDS[w]; }
constexpr std::string_view word(Side s) { return SIDE_WORDS[s]; }
constexpr std::string_view word(Cause c) { return CAUSE_WORDS[c]; }
constexpr std::string_view word(Source s) { return SOURCE_WORDS[s]; }
constexpr std::string_view word(CacheKind k) { return CACHE_KIND_WORDS[k]; }
constexpr std::string_view word(LootTable t) { return LOOT_TABLE_WORDS[t]; }
constexpr std::string_view word(L4Rule r) { return L4_RULE_WORDS[r]; }

constexpr bool is_supply(ItemType type) { return type >= ItemType::SHIELD_SMALL; }
constexpr Supply supply_of(ItemType type) {  // only for supplies
  return static_cast<Supply>(static_cast<int>(type) - static_cast<int>(ItemType::SHIELD_SMALL));
}
constexpr ItemType item_of(Supply kind) {
  return static_cast<ItemType>(static_cast<int>(ItemType::SHIELD_SMALL) + static_cast<int>(kind));
}

}  // namespace kav
