// Items: cannons, guns, armour, supplies and the rest, and every text that names one.
//
// An item's rarity follows from its level and is never stored.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/fixed_list.h"
#include "engine/maths.h"
#include "game/rules/kav_config.h"
#include "game/rules/slot_key.h"

namespace kav {

class Encoded;

struct ItemRecord {
  ItemType type = ItemType::CANNON;
  std::int8_t level = 1;
  std::int8_t arms = 0;  // guns: how many fighters it arms; 0 is "as many as its level"

  bool operator==(const ItemRecord&) const = default;
};

using ItemList = engine::FixedList<ItemRecord, 64>;   // room for all that one ship can carry
using CacheItems = engine::FixedList<ItemRecord, 5>;  // what a cache, a crate or a barrel holds

namespace Items {

// --- making -------------------------------------------------------------------------------------
// Every level is clamped to what its type allows. A level below 1 is taken from the rarity.
ItemRecord make(ItemType type, int rarity, int level = -1);
// By the type's word, for data from outside; the older word "repair" becomes a small or a big kit.
// Nothing for a word that names no item.
std::optional<ItemRecord> make(std::string_view type, int rarity, int level = -1);
ItemRecord make_gun(Weapon gun, int level = -1, int arms = -1);
int type_level(ItemType type, int level);
int gun_arms(const ItemRecord& item);

// --- asking -------------------------------------------------------------------------------------
bool is_leveled(ItemType type);
bool is_allowed_level(ItemType type, int level);
std::optional<ItemType> type_in(SlotKind slot);  // of weapons and gear; the others find their place by other rules
bool better(const ItemRecord& a, const ItemRecord& b);
int rarity(const ItemRecord& item);
engine::Color color(const ItemRecord& item);
int beacon_level(std::span<const ItemRecord> items);  // 0 for no items
int best_rarity(std::span<const ItemRecord> items);   // −1 for no items
int best_level(std::span<const ItemRecord> items);    // 0 for no items

// --- texts and icons ------------------------------------------------------------------------------
std::string_view type_name(ItemType type);
std::string_view item_type_name(const ItemRecord& item);  // tells the gold rifle apart
std::string display_name(const ItemRecord& item);         // "Rare Cannon"
std::string display_name_level(const ItemRecord& item);   // "Rare Cannon Lv 2"
std::string result_label(ItemType type, int level);       // "Harpoon → Lv 3"
std::string result_name(ItemType type, int level, SlotKey slot = {}, bool is_new = false);
std::string_view result_sep(bool is_new);
std::string result_line(ItemType type, int level, SlotKey slot = {}, bool is_new = false);
std::string_view slot_side_name(SlotKey slot);
std::string slot_label(SlotKey slot);
std::string supply_pickup_text(Supply kind, int count);
std::string description(const ItemRecord& item);
std::string supply_description(Supply kind);
std::string icon_key(const ItemRecord& item);
std::string icon_path(const ItemRecord& item);

// The constants of this module that are rules, by name, for the digest.
std::map<std::string_view, Encoded> rules();

}  // namespace Items
}  // namespace kav
