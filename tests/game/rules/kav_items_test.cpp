/*
 * Pins down how an item request becomes a record, how lists of items are ranked, and the exact
 * words and icon names a player sees. Records come from a type name with a rarity or a level, or
 * from a weapon with a level and a number of guns, and are then compared whole or through the text
 * made from them. The expected strings carry balance numbers such as damage, reload and
 * percentages, so a change of balance shows up here as well as a change of wording.
 */
#include "game/rules/kav_items.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

using Items::make;

// Passes rarity 0 and an explicit level. An unknown type name makes value() throw, so a misspelt
// case fails instead of comparing an empty record.
ItemRecord item(std::string_view type, int level) { return make(type, 0, level).value(); }

TEST(Items, EveryLevelFitsTheType) {
  struct Case {
    std::string_view type;
    // A level of -1 leaves the level to be found from the rarity: a cannon of rarity 1 comes out
    // at level 2.
    int rarity, level;
    ItemType made;
    // The level is moved into the range of the type, and the rarity then follows the level made,
    // not the one asked for: harpoon 9 becomes 4, rifle 1 becomes 3, revolver with rarity 4 stops
    // at 2.
    int made_level, made_rarity;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"repair", 0, 3, ItemType::REPAIR_BIG, 1, 0},
           {"repair", 0, 1, ItemType::REPAIR_SMALL, 1, 0},
           {"repair", 3, -1, ItemType::REPAIR_BIG, 1, 0},
           {"revolver", 4, -1, ItemType::REVOLVER, 2, 2},
           {"rifle", 0, 1, ItemType::RIFLE, 3, 3},
           {"crewmate", 0, 2, ItemType::CREWMATE, 1, 0},
           {"cannon", 1, -1, ItemType::CANNON, 2, 2},
           {"harpoon", 0, 9, ItemType::HARPOON, 4, 4},
       }) {
    const std::optional<ItemRecord> made = make(c.type, c.rarity, c.level);
    ASSERT_TRUE(made) << c.type;
    EXPECT_EQ(made->type, c.made) << c.type;
    EXPECT_EQ(made->level, c.made_level) << c.type;
    EXPECT_EQ(Items::rarity(*made), c.made_rarity) << c.type;
  }
  // An unknown type gives an empty optional rather than some default item.
  EXPECT_FALSE(make("anchor", 0));
}

TEST(Items, AGunArmsAtMostAsManyAsItsLevel) {
  // The third argument is the number of guns, held to the level: 5 rifles of level 3 arm 3. Left
  // out, as for the revolver below, it gives the full count of the level, the same record as make.
  EXPECT_EQ(Items::gun_arms(Items::make_gun(Weapon::RIFLE, 3, 5)), 3);
  EXPECT_EQ(Items::gun_arms(Items::make_gun(Weapon::GOLD_RIFLE, 4, 1)), 1);
  EXPECT_EQ(Items::make_gun(Weapon::REVOLVER), item("revolver", 2));
  EXPECT_EQ(Items::gun_arms(Items::make_gun(Weapon::REVOLVER)), 2);
  EXPECT_EQ(Items::make_gun(Weapon::GOLD_RIFLE), item("rifle", 4));
}

TEST(Items, ListsAreKnownByTheirBestItem) {
  const std::vector<ItemRecord> plain{item("crewmate", 1), item("repair_small", 1)};
  const std::vector<ItemRecord> rich{item("cannon", 2), item("spyglass", 3), item("crewmate", 1)};
  // The two empty answers differ because rarity 0 is a real rarity, while level 0 is below that of
  // a real item.
  EXPECT_EQ(Items::beacon_level({}), 0);
  EXPECT_EQ(Items::best_rarity({}), -1);
  EXPECT_EQ(Items::beacon_level(plain), 1);
  EXPECT_EQ(Items::best_rarity(plain), 0);
  EXPECT_EQ(Items::beacon_level(rich), 3);
  EXPECT_TRUE(Items::better(rich[1], rich[0]));
  // The comparison is strict, so an item does not beat itself.
  EXPECT_FALSE(Items::better(rich[0], rich[0]));
}

TEST(Items, Names) {
  EXPECT_EQ(Items::display_name(item("cannon", 2)), "Rare Cannon");
  EXPECT_EQ(Items::display_name(item("rifle", 4)), "Legendary Gold Rifle");
  EXPECT_EQ(Items::display_name(item("rifle", 3)), "Epic Long Rifle");
  EXPECT_EQ(Items::display_name_level(item("hull_plating", 1)), "Common Hull Plating Lv 1");
  // Kegs have one fixed level, so their name shows neither rarity nor level.
  EXPECT_EQ(Items::display_name_level(item("shield_big", 1)), "Big Shield Keg");
  // The number in brackets is the stack after the pickup, not the amount picked up.
  EXPECT_EQ(Items::supply_pickup_text(Supply::REPAIR_SMALL, 2), "+1 Patch Kit (2)");
}

TEST(Items, Results) {
  EXPECT_EQ(Items::result_line(ItemType::CANNON, 2, {SlotKind::PORT, 0}, true), "New Port Cannon · Lv 2");
  EXPECT_EQ(Items::result_line(ItemType::HARPOON, 3), "Harpoon → Lv 3");
  EXPECT_EQ(Items::result_label(ItemType::HARPOON, 3), "Harpoon → Lv 3");
  // The short name leaves out level and side, while the line above names both.
  EXPECT_EQ(Items::result_name(ItemType::CANNON, 2, {SlotKind::HARPOON, 0}, true), "New Cannon");
  EXPECT_EQ(Items::result_name(ItemType::RIFLE, 4), "Gold Rifle");
}

TEST(Items, Descriptions) {
  const std::pair<ItemRecord, std::string_view> cases[] = {
      {item("cannon", 4), "Lv 4 cannon: 117 damage per shot, 4 s reload."},
      {item("harpoon", 1), "Lv 1 harpoon: reels 1.1 m/s, line 200 HP."},
      {item("harpoon", 4), "Lv 4 harpoon: reels 1.55 m/s, line 740 HP."},
      {item("revolver", 2), "Revolver (16 dmg): arms up to 2 fighters."},
      {Items::make_gun(Weapon::GOLD_RIFLE, 4, 1), "Gold Rifle (37 dmg): arms up to 1 fighter."},
      {item("hull_plating", 2), "Lv 2 plating: cuts cannon damage 35%."},
      {item("crew_armor", 4), "Lv 4 crew armor: all crew take 65% less deck damage."},
      {item("captain_armor", 1), "Lv 1 captain armor: the captain takes 20% less deck damage."},
      {item("spyglass", 3), "Lv 3 spyglass: ×5 zoom."},
      {item("shield_small", 1), "Small Shield Keg: +25 % shield (up to 50 %), 2 s to use."},
      {item("shield_big", 1), "Big Shield Keg: +50 % shield, 4 s to use."},
      {item("repair_small", 1), "Patch Kit: +25 % hull (up to 75 %), 3 s to use."},
      {item("repair_big", 1), "Repair Kit: +60 % hull, 6 s to use."},
  };
  for (const auto& [record, text] : cases) EXPECT_EQ(Items::description(record), text);
}

TEST(Items, Icons) {
  EXPECT_EQ(Items::icon_path(item("harpoon", 2)), "kav/ui/icons/harpoon_l2.png");
  // Levels and pictures do not match one to one: a level 4 cannon shares the level 3 picture, and
  // a revolver's key has no level at all.
  EXPECT_EQ(Items::icon_key(item("cannon", 4)), "cannon_l3");
  EXPECT_EQ(Items::icon_key(item("revolver", 2)), "revolver");
}

}  // namespace
}  // namespace kav
