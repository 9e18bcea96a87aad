#include "game/rules/kav_items.h"

#include "game/rules/table.h"

namespace kav::Items {

// By ItemType; the supplies have their names in SUPPLIES.
static constexpr std::array<std::string_view, index_of(ItemType::SHIELD_SMALL)> TYPE_NAMES =
    std::to_array<std::string_view>({"Cannon", "Harpoon", "Crewmate", "Revolver", "Long Rifle", "Hull Plating",
                                     "Crew Armor", "Captain Armor", "Spyglass"});
static constexpr std::string_view GOLD_RIFLE_NAME = "Gold Rifle";

static constexpr std::array GUN_TYPES{ItemType::REVOLVER, ItemType::RIFLE};

static constexpr std::string_view ICON_DIR = "kav/ui/icons/";
static constexpr std::array LEVELED_ICONS{ItemType::CANNON, ItemType::HARPOON, ItemType::SPYGLASS};
static constexpr int ICON_LEVELS = 3;  // level 4 shares the icon of level 3

template <std::size_t N>
static bool is_among(const std::array<ItemType, N>& types, ItemType type) {
  return std::find(types.begin(), types.end(), type) != types.end();
}

static int item_level(const ItemRecord& item) { return type_level(item.type, item.level); }

// --- making -------------------------------------------------------------------------------------
static int level_or_rarity(int level, int rarity) { return level >= 1 ? level : level_for_rarity(rarity); }

ItemRecord make(ItemType type, int rarity, int level) {
  return {type, static_cast<std::int8_t>(type_level(type, level_or_rarity(level, rarity)))};
}

std::optional<ItemRecord> make(std::string_view type, int rarity, int level) {
  if (type == "repair") {
    return make(level_or_rarity(level, rarity) >= 2 ? ItemType::REPAIR_BIG : ItemType::REPAIR_SMALL, rarity, level);
  }
  const auto known = kind_of(ITEM_TYPE_WORDS, type);
  if (!known) return std::nullopt;
  return make(*known, rarity, level);
}

ItemRecord make_gun(Weapon gun, int level, int arms) {
  const ItemType type = gun == Weapon::REVOLVER ? ItemType::REVOLVER : ItemType::RIFLE;
  ItemRecord item = make(type, 0, level >= 1 ? level : GUN_LEVEL[gun]);
  if (arms >= 1) item.arms = static_cast<std::int8_t>(std::min<int>(arms, item.level));
  return item;
}

int type_level(ItemType type, int level) {
  if (!is_leveled(type)) return 1;
  const auto& [lowest, highest] = ITEM_LEVEL_LIMITS[type];
  return engine::clamp(level, lowest, highest);
}

int gun_arms(const ItemRecord& item) {
  const int level = item_level(item);
  return item.arms == 0 ? level : engine::clamp<int>(item.arms, 1, level);
}

// --- asking -------------------------------------------------------------------------------------
bool is_leveled(ItemType type) { return type != ItemType::CREWMATE && !is_supply(type); }

bool is_allowed_level(ItemType type, int level) {
  const auto& [lowest, highest] = ITEM_LEVEL_LIMITS[type];
  return lowest <= level && level <= highest;
}

std::optional<ItemType> type_in(SlotKind slot) {
  if (slot == SlotKind::PORT || slot == SlotKind::STARBOARD) return ItemType::CANNON;
  if (slot == SlotKind::HARPOON) return ItemType::HARPOON;
  const auto* const gear = std::ranges::find(GEAR, slot, &GearSlot::slot);
  return gear == GEAR.end() ? std::nullopt : std::optional(gear->item);
}

bool better(const ItemRecord& a, const ItemRecord& b) { return a.level > b.level; }
int rarity(const ItemRecord& item) { return rarity_for_level(item_level(item)); }
engine::Color color(const ItemRecord& item) { return loot_color(item_level(item), is_supply(item.type)); }

int best_level(std::span<const ItemRecord> items) {
  int best = 0;
  for (const ItemRecord& item : items) best = std::max(best, item_level(item));
  return best;
}
int beacon_level(std::span<const ItemRecord> items) { return best_level(items); }  // what has no level is level 1
int best_rarity(std::span<const ItemRecord> items) { return items.empty() ? -1 : rarity_for_level(best_level(items)); }

// --- names --------------------------------------------------------------------------------------
std::string_view type_name(ItemType type) {
  if (is_supply(type)) return SUPPLIES[static_cast<std::size_t>(supply_of(type))].name;
  return TYPE_NAMES[static_cast<std::size_t>(type)];
}

static std::string_view type_name(ItemType type, int level) {
  return type == ItemType::RIFLE && level >= 4 ? GOLD_RIFLE_NAME : type_name(type);
}

std::string_view item_type_name(const ItemRecord& item) { return type_name(item.type, item_level(item)); }

std::string display_name(const ItemRecord& item) {
  if (!is_leveled(item.type)) return std::string(type_name(item.type));
  return fmt::format("{} {}", level_name(item_level(item)), item_type_name(item));
}

std::string display_name_level(const ItemRecord& item) {
  if (!is_leveled(item.type)) return display_name(item);
  return fmt::format("{} Lv {}", display_name(item), item_level(item));
}

// --- what became of an item ---------------------------------------------------------------------
std::string result_label(ItemType type, int level) {
  return fmt::format("{} → {}", type_name(type, level), level_label(level));
}

std::string result_name(ItemType type, int level, SlotKey slot, bool is_new) {
  const std::string_view side = type == ItemType::CANNON ? slot_side_name(slot) : "";
  return fmt::format("{}{}{}{}", is_new ? "New " : "", side, side.empty() ? "" : " ", type_name(type, level));
}

std::string_view result_sep(bool is_new) { return is_new ? "·" : "→"; }

std::string result_line(ItemType type, int level, SlotKey slot, bool is_new) {
  return fmt::format("{} {} {}", result_name(type, level, slot, is_new), result_sep(is_new), level_label(level));
}

std::string_view slot_side_name(SlotKey slot) {
  if (slot.kind == SlotKind::PORT) return "Port";
  return slot.kind == SlotKind::STARBOARD ? "Starboard" : "";
}

std::string slot_label(SlotKey slot) {
  const int number = slot.index + 1;
  switch (slot.kind) {
    case SlotKind::NONE:
      return "";
    case SlotKind::PORT:
      return fmt::format("Port {}", number);
    case SlotKind::STARBOARD:
      return fmt::format("Starboard {}", number);
    case SlotKind::HARPOON:
      return fmt::format("Harpoon {}", number);
    case SlotKind::PLATING:
    case SlotKind::CREW_ARMOR:
    case SlotKind::CAPTAIN_ARMOR:
    case SlotKind::SPYGLASS:
      return std::string(type_name(*type_in(slot.kind)));
    case SlotKind::CAPTAIN_WEAPON:
      return "Captain";
    case SlotKind::CREW:
    case SlotKind::CREW_WEAPON:
      return fmt::format("Crew {}", number);
    case SlotKind::SUPPLY:
      return std::string(type_name(item_of(static_cast<Supply>(engine::clamp(slot.index, 0, 3)))));
  }
  return "";
}

std::string supply_pickup_text(Supply kind, int count) {
  return fmt::format("+1 {} ({})", type_name(item_of(kind)), count);
}

// --- descriptions -------------------------------------------------------------------------------
static std::string short_number(double number) {  // at most two places: 4, 1.1, 1.55
  return fmt::format("{}", std::round(number * 100.0) / 100.0);
}

static double percent(double share) { return std::round(share * 100.0); }

static std::string gun_description(const ItemRecord& item) {
  const Weapon weapon = item.type == ItemType::REVOLVER ? Weapon::REVOLVER
                        : item_level(item) >= 4         ? Weapon::GOLD_RIFLE
                                                        : Weapon::RIFLE;
  const int arms = gun_arms(item);
  return fmt::format("{} ({} dmg): arms up to {} fighter{}.", item_type_name(item), DECK.attack[weapon], arms,
                     arms == 1 ? "" : "s");
}

std::string description(const ItemRecord& item) {
  const int level = item_level(item);
  switch (item.type) {
    case ItemType::CANNON:
      return fmt::format("Lv {} cannon: {} damage per shot, {} s reload.", level, at_level(CANNON.damage, level),
                         CANNON.reload);
    case ItemType::HARPOON:
      return fmt::format("Lv {} harpoon: reels {} m/s, line {} HP.", level, short_number(at_level(HARPOON.reel, level)),
                         at_level(HARPOON.line_hp, level));
    case ItemType::CREWMATE:
      return "A new crewmate: fights in deck battles and cuts harpoon lines.";
    case ItemType::REVOLVER:
    case ItemType::RIFLE:
      return gun_description(item);
    case ItemType::HULL_PLATING:
      return fmt::format("Lv {} plating: cuts cannon damage {}%.", level, percent(at_level(PLATING_CUT, level)));
    case ItemType::CREW_ARMOR:
      return fmt::format("Lv {} crew armor: all crew take {}% less deck damage.", level,
                         percent(at_level(ARMOR_CUT, level)));
    case ItemType::CAPTAIN_ARMOR:
      return fmt::format("Lv {} captain armor: the captain takes {}% less deck damage.", level,
                         percent(at_level(ARMOR_CUT, level)));
    case ItemType::SPYGLASS:
      return fmt::format("Lv {} spyglass: ×{} zoom.", level, at_level(SPOT.zoom, level));
    case ItemType::SHIELD_SMALL:
    case ItemType::SHIELD_BIG:
    case ItemType::REPAIR_SMALL:
    case ItemType::REPAIR_BIG:
      return supply_description(supply_of(item.type));
  }
  return "";
}

std::string supply_description(Supply kind) {
  const SupplyRow& supply = SUPPLIES[kind];
  const std::string cap = supply.cap_frac < 1.0 ? fmt::format(" (up to {} %)", percent(supply.cap_frac)) : "";
  return fmt::format("{}: +{} % {}{}, {} s to use.", supply.name, percent(supply.gain_frac), word(supply.bar), cap,
                     short_number(supply.use_s));
}

// --- icons --------------------------------------------------------------------------------------
std::string icon_key(const ItemRecord& item) {
  if (!is_among(LEVELED_ICONS, item.type)) return std::string(word(item.type));
  return fmt::format("{}_l{}", word(item.type), engine::clamp<int>(item.level, 1, ICON_LEVELS));
}

std::string icon_path(const ItemRecord& item) { return fmt::format("{}{}.png", ICON_DIR, icon_key(item)); }

Constants rules() {
  return {
      {"GEAR_TYPES", list({ItemType::CANNON, ItemType::HARPOON, ItemType::HULL_PLATING, ItemType::CREW_ARMOR,
                           ItemType::CAPTAIN_ARMOR, ItemType::SPYGLASS})},
      {"GUN_TYPES", GUN_TYPES},
      {"ICON_DIR", ICON_DIR},
      {"ICON_LEVELS", ICON_LEVELS},
      {"LEVELED_ICONS", LEVELED_ICONS},
      {"LEVELED_TYPES", list({ItemType::CANNON, ItemType::HARPOON, ItemType::HULL_PLATING, ItemType::CREW_ARMOR,
                              ItemType::CAPTAIN_ARMOR, ItemType::SPYGLASS, ItemType::REVOLVER, ItemType::RIFLE})},
      {"SUPPLY_TYPES", SUPPLY_WORDS},
      {"TYPE_NAMES", list({TYPE_NAMES, GOLD_RIFLE_NAME, map({{"sword", "Sword"}, {"repair", "Repair Kit"}})})},
  };
}

}  // namespace kav::Items
