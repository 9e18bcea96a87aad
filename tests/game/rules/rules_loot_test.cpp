/*
 * Checks random loot by rolling it in bulk with fixed seeds, so a failure repeats on every run.
 * Some cases look for bounds that each roll must keep. Others run two generators side by side and
 * compare them, which ties the tests to the number of random draws as well as to the items. A last
 * case maps game modes and phases to their crate tables.
 */
#include <gtest/gtest.h>

#include "tests/game/rules/ships.h"

namespace kav {
namespace {

constexpr int ROLLS = 2000;

// Calls `check` with many rolls of three items.
template <class Check>
void for_rolls(LootTable table, Check check) {
  // Each call starts again from the same seed, so one table's test does not depend on another's.
  engine::Random rng(7);
  for (int i = 0; i < ROLLS; ++i) {
    for (const ItemRecord& item : Rules::roll_loot(table, 3, rng)) check(item);
  }
}

TEST(RulesLoot, TheTablesBoundWhatTheyGive) {
  for_rolls(LootTable::CRATE, [](const ItemRecord& item) {
    // Crates give nothing of level 1, except for types that have no levels.
    EXPECT_TRUE(item.level > 1 || !Items::is_leveled(item.type)) << word(item.type);
  });
  int cannons = 0;
  for_rolls(LootTable::RICH, [&](const ItemRecord& item) {
    cannons += item.type == ItemType::CANNON && item.level == 3;
    EXPECT_TRUE(item.level < 3 || item.type != ItemType::SPYGLASS);
    EXPECT_TRUE(Items::is_allowed_level(item.type, item.level)) << word(item.type) << item.level;
  });
  // Shows that the bounds above were tested on a table that does give level 3 cannons.
  EXPECT_GT(cannons, 0);
}

TEST(RulesLoot, StartCratesKeepOneHighItem) {
  Rules::Overrides uncapped;
  // A cap of -1 lifts the limit for every table.
  uncapped.loot_high_caps.emplace().fill(-1);
  // Equal seeds keep both rolls in step, so the two results can be compared item by item. This
  // holds as long as the cap itself draws no random numbers.
  engine::Random capped_rng(7), free_rng(7);
  for (int i = 0; i < ROLLS; ++i) {
    const CacheItems capped = Rules::roll_loot(LootTable::CRATE_START, 3, capped_rng);
    ASSERT_TRUE(Rules::set_overrides(uncapped));
    const CacheItems free = Rules::roll_loot(LootTable::CRATE_START, 3, free_rng);
    // The overrides are shared by all rolls, so they must be cleared before the next capped one.
    Rules::set_overrides({});

    // Among equal levels max_element returns the first, so that is the one which keeps its level.
    const ItemRecord* best = std::ranges::max_element(free, {}, &ItemRecord::level);
    for (std::size_t k = 0; k < free.size(); ++k) {
      ItemRecord expected = free[k];
      if (&free[k] != best && free[k].level >= 3) {
        // The other high items fall to level 2. A rifle does not exist below level 3, so a
        // revolver takes its place.
        expected = Items::make(free[k].type == ItemType::RIFLE ? ItemType::REVOLVER : free[k].type, 0, 2);
      }
      EXPECT_EQ(capped[k], expected);
    }
  }
}

TEST(RulesLoot, ACacheDrawsItsCountAndTwiceForEachItem) {
  int extras = 0;
  for (std::uint64_t seed = 0; seed < 200; ++seed) {
    engine::Random rng(seed), counted(seed);
    const CacheItems items = Rules::roll_cache(CacheKind::HUT, LootTable::SMALL, rng);
    const bool extra = Rules::extra_supply(CacheKind::HUT, rng).has_value();  // the same roll again
    // One draw for the count and two for each item: three items, one of them an extra supply, make
    // 1 + 2 * 2 = 5. The extra is left out because its roll does not move the generator on.
    for (std::size_t draws = 1 + 2 * (items.size() - extra); draws > 0; --draws) counted.bits();
    EXPECT_EQ(rng.state(), counted.state());
    extras += extra;
  }
  EXPECT_GT(extras, 0);
}

TEST(RulesLoot, CratesGoByModeAndPhase) {
  // Phase -1, before the first one, is treated like phase 0.
  EXPECT_EQ(Rules::crate_table(Mode::BR, -1), LootTable::CRATE_START);
  EXPECT_EQ(Rules::crate_table(Mode::BR, 0), LootTable::CRATE_START);
  EXPECT_EQ(Rules::crate_table(Mode::BR, 1), LootTable::CRATE);
  EXPECT_EQ(Rules::crate_table(Mode::QUICK, 0), LootTable::CRATE_EARLY);
  EXPECT_EQ(Rules::crate_table(Mode::PRACTICE, 0), LootTable::CRATE);
}

}  // namespace
}  // namespace kav
