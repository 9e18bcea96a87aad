// What caches and crates hold. The number and order of draws are part of every match.

#include "game/rules/kav_rules.h"

namespace kav::Rules {
namespace {

// One draw. The last entry with a weight stands in when rounding carries the walk past the end.
std::size_t weighted_index(std::span<const double> weights, engine::Random& rng) {
  double total = 0.0;
  for (const double weight : weights) total += weight;
  double x = rng.unit() * total;
  std::size_t last = 0;
  for (std::size_t i = 0; i < weights.size(); ++i) {
    if (weights[i] <= 0.0) continue;
    x -= weights[i];
    if (x < 0.0) return i;
    last = i;
  }
  return last;
}

ItemType roll_type(int level, engine::Random& rng) {
  ByItem<double> weights = in_force(overrides.item_weights, ITEM_WEIGHTS);
  for (std::size_t i = 0; i < weights.size(); ++i) {
    if (!Items::is_allowed_level(static_cast<ItemType>(i), level)) weights[i] = 0.0;
  }
  return static_cast<ItemType>(weighted_index(weights, rng));
}

ItemRecord roll_item(LootTable table, engine::Random& rng) {
  const auto& level_weights = in_force(overrides.loot_tables, LOOT_TABLES)[table];
  const auto& caps = in_force(overrides.loot_type_caps, LOOT_TYPE_CAPS)[table];
  const int level = static_cast<int>(weighted_index(level_weights, rng)) + 1;
  const ItemType type = roll_type(level, rng);
  return Items::make(type, 0, std::min(level, caps[type]));
}

// Turns the weakest of the high items into level 2 until no more than `cap` are left, the later one first.
void cap_high_items(CacheItems& items, int cap) {
  constexpr int HIGH = 3;
  for (auto high = std::ranges::count_if(items, [](auto& item) { return item.level >= HIGH; }); high > cap; --high) {
    ItemRecord* weakest = nullptr;
    for (ItemRecord& item : items) {
      if (item.level >= HIGH && (!weakest || item.level <= weakest->level)) weakest = &item;
    }
    const bool rifle = weakest->type == ItemType::RIFLE;  // there are none of level 2
    *weakest = Items::make(rifle ? ItemType::REVOLVER : weakest->type, 0, 2);
  }
}

}  // namespace

CacheItems roll_loot(LootTable table, int count, engine::Random& rng) {
  CacheItems items;
  for (int i = 0; i < count; ++i) items.push_back(roll_item(table, rng));
  const int cap = in_force(overrides.loot_high_caps, LOOT_HIGH_CAP)[table];
  if (cap >= 0) cap_high_items(items, cap);
  return items;
}

CacheItems roll_cache(CacheKind kind, LootTable table, engine::Random& rng) {
  const auto& [fewest, most] = ITEMS_PER_CACHE[kind];
  CacheItems items = roll_loot(table, rng.whole(fewest, most), rng);
  if (const auto extra = extra_supply(kind, rng)) items.push_back(Items::make(item_of(*extra), 0, 1));
  return items;
}

std::optional<Supply> extra_supply(CacheKind kind, const engine::Random& rng) {
  constexpr std::int64_t EXTRA = 388637;
  const SupplyLoot& loot = in_force(overrides.supply_loot, SUPPLY_LOOT);
  engine::Random own = rng.fork(EXTRA);
  if (!own.chance(loot.extra_p[kind])) return std::nullopt;
  return static_cast<Supply>(weighted_index(loot.kinds, own));
}

LootTable crate_table(Mode mode, int phase_index) {
  const ModeRow& row = mode_row(mode);
  const Overrides::CrateTables& replaced = overrides.crate_tables[mode];
  return phase_index <= 0 ? replaced.early.value_or(row.table_crate_early)
                          : replaced.late.value_or(row.table_crate_late);
}

void cap_early_prizes(std::span<ItemRecord> items, Mode mode, double match_time, const ShipState* winner) {
  const EarlyWreck& rule = in_force(overrides.early_wreck, EARLY_WRECK);
  if (rule.only_bots && winner && winner->controller == Controller::PLAYER) return;
  if (match_time >= rule.until_frac[mode] * storm_seconds(mode)) return;
  for (ItemRecord& item : items) {
    const bool too_good = item.level > rule.max_level || Items::rarity(item) > rule.max_rarity;
    if (!rule.types[item.type] || !too_good) continue;
    item = Items::make(item.type, std::min(Items::rarity(item), rule.max_rarity),
                       std::min<int>(item.level, rule.max_level));
  }
}

}  // namespace kav::Rules
