/*
 * Checks what happens when a ship picks up an item: it fills a slot, merges with an equal,
 * replaces something worse, arms the crew, or is refused with a reason. Each pickup goes through
 * the preview and its text, then the change to the ship, then the text of the result. What the
 * ship cannot keep comes back in the result's list of dropped items. The ship after the change is
 * compared with both texts, so rules and wording must agree.
 */
#include <gtest/gtest.h>

#include "tests/game/rules/ships.h"

namespace kav {
namespace {

ItemRecord item(ItemType type, int level = 1) { return Items::make(type, 0, level); }

// Applies an item and tells what a player reads before and after.
struct Told {
  LootResult result;
  std::string plan, text;
};
Told give(ShipState& s, const ItemRecord& item) {
  Told told;
  // The plan describes the ship as it was, so it has to be made before the item is applied.
  told.plan = Rules::plan_text(s, item, Rules::preview_item(s, item));
  told.result = Rules::apply_item(s, item);
  told.text = Rules::result_text(told.result);
  return told;
}

TEST(RulesItems, CannonsFillFreeSlotsThenMergeWithTheirEquals) {
  ShipState s = new_ship();
  // A new ship has its one cannon to port, so the free slot is on the starboard side.
  const Told first = give(s, item(ItemType::CANNON));
  EXPECT_EQ(first.result.slot, (SlotKey{SlotKind::STARBOARD, 0}));
  EXPECT_EQ(first.plan, "Common Cannon installed — starboard");
  EXPECT_EQ(first.text, "New Starboard Cannon · Lv 1");
  EXPECT_EQ(Rules::loaded_cannons(s, Side::STARBOARD), 1);

  // Each side has a single slot at this level and both now hold level 1. The equal cannon is used
  // up to raise the port one, so nothing is dropped, and the third does the same to starboard.
  const Told second = give(s, item(ItemType::CANNON));
  EXPECT_EQ(second.plan, "Cannon → Lv 2 — port");
  EXPECT_EQ(second.text, "Port Cannon → Lv 2");
  EXPECT_TRUE(second.result.dropped.empty());
  give(s, item(ItemType::CANNON));
  EXPECT_EQ(s.cannons_port, slots({2}));
  EXPECT_EQ(s.cannons_starboard, slots({2}));
}

TEST(RulesItems, ABetterWeaponReplacesTheLowestAndGoesOnReloading) {
  ShipState s = new_ship();
  s.cannons_port = slots({3});
  s.cannons_starboard = slots({1});
  Rules::start_cannon_reload(s, Side::STARBOARD, 0);
  // There is neither a free slot nor a level 2 to merge with, so the level 1 cannon gives way and
  // is dropped.
  const Told told = give(s, item(ItemType::CANNON, 2));
  EXPECT_EQ(told.plan, "Rare Cannon replaces Lv 1 Cannon — starboard");
  EXPECT_EQ(told.result.dropped, (engine::FixedList<ItemRecord, 4>{item(ItemType::CANNON, 1)}));
  // The new cannon takes over the running reload, so swapping weapons is no way to get a loaded
  // one.
  EXPECT_EQ(s.cannons_starboard[0], (WeaponSlot{2, CANNON.reload}));
}

TEST(RulesItems, AWeaponCanCompleteTheSetOfALevel) {
  ShipState s = new_ship();
  // One cannon of level 2 and one harpoon of level 2 are in place, and the cannon applied next is
  // the last piece needed for ship level 2.
  s.cannons_port = s.harpoons = slots({2});
  const LootResult result = Rules::apply_item(s, item(ItemType::CANNON, 2));
  EXPECT_TRUE(result.leveled_up);
  EXPECT_EQ(result.level, 2);
  EXPECT_EQ(s.best_level, 2);
}

TEST(RulesItems, WhatIsNoBetterComesBackWithItsReason) {
  struct Case {
    ItemRecord item;
    std::initializer_list<int> harpoons;
    std::string text;
  };
  const Case cases[] = {
      {item(ItemType::HARPOON, 1), {2, 2}, "Harpoon Lv 1 — yours are all Lv 2, left behind"},
      {item(ItemType::HARPOON, 1), {3, 2}, "Harpoon Lv 1 — yours are Lv 2+, left behind"},
      {item(ItemType::HARPOON, 4), {4, 4}, "Harpoon Lv 4 — yours are all Lv 4, left behind"},
      {item(ItemType::HULL_PLATING, 2), {}, "Hull Plating Lv 2 — yours is Lv 3, left behind"},
      {item(ItemType::REVOLVER, 2), {}, "Revolver Lv 2 — crew already armed, left behind"},
      {item(ItemType::CREWMATE), {}, "Crew full 3/3"},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.text);
    ShipState s = ship_of_level(2);
    // The same ship serves every case: plating above the one offered, no sword left in any hand
    // and the crew at its limit of three.
    s.harpoons = slots(c.harpoons);
    s.plating = 3;
    s.captain.weapon = Weapon::REVOLVER;
    add_crew(s, {Weapon::RIFLE, Weapon::REVOLVER, Weapon::REVOLVER});
    // The question asked beforehand must match what applying the item then does.
    EXPECT_FALSE(Rules::would_apply(s, c.item));
    const Told told = give(s, c.item);
    EXPECT_EQ(told.text, c.text);
    EXPECT_FALSE(told.result.applied);
    // A refused item is returned whole, and it does not count as collected.
    EXPECT_EQ(told.result.dropped, (engine::FixedList<ItemRecord, 4>{c.item}));
    EXPECT_EQ(s.items_collected, 0);
  }
}

TEST(RulesItems, AGunArmsTheCaptainFirstAndHisOldOneIsPassedOn) {
  ShipState s = ship_of_level(2);
  s.captain.weapon = Weapon::REVOLVER;
  add_crew(s, {Weapon::SWORD, Weapon::SWORD, Weapon::SWORD});
  // A level 3 rifle is three guns. The captain takes one and the first two of the crew the others,
  // then his old revolver goes to the last sword. The plan counts just those who got a rifle.
  const Told told = give(s, item(ItemType::RIFLE, 3));
  EXPECT_EQ(told.plan, "Epic Long Rifle — armed captain + 2 crew");
  EXPECT_EQ(told.text, "New Long Rifle · Lv 3");
  EXPECT_TRUE(told.result.dropped.empty());
  EXPECT_EQ(s.captain.weapon, Weapon::RIFLE);
  EXPECT_EQ(s.crew[0].weapon, Weapon::RIFLE);
  EXPECT_EQ(s.crew[1].weapon, Weapon::RIFLE);
  EXPECT_EQ(s.crew[2].weapon, Weapon::REVOLVER);
}

TEST(RulesItems, AGunThatNobodyTakesOnIsDropped) {
  ShipState s = ship_of_level(2);
  s.captain.weapon = Weapon::REVOLVER;
  add_crew(s, {Weapon::SWORD, Weapon::RIFLE, Weapon::SWORD});
  // The dead are not armed, so the sword in this place must stay a sword.
  s.crew[2].hp = 0.0;
  const LootResult result = Rules::apply_item(s, item(ItemType::RIFLE, 3));
  // The captain and the first crewman take rifles, and the second already has one. Nobody is left
  // to use the captain's revolver, so it is dropped as a single gun. The third rifle finds no
  // taker and does not appear among the dropped items.
  EXPECT_EQ(result.dropped, (engine::FixedList<ItemRecord, 4>{Items::make_gun(Weapon::REVOLVER, 2, 1)}));
  EXPECT_EQ(s.crew[0].weapon, Weapon::RIFLE);
  EXPECT_EQ(s.crew[2].weapon, Weapon::SWORD);
}

TEST(RulesItems, TheWorstArmedGetAGunFirst) {
  ShipState s = ship_of_level(2);
  s.captain.weapon = Weapon::GOLD_RIFLE;
  add_crew(s, {Weapon::REVOLVER, Weapon::RIFLE, Weapon::SWORD});
  // The captain already has this weapon, so both guns go to the crew: first to the sword, then to
  // the revolver, while the rifle has to wait.
  Rules::apply_item(s, Items::make_gun(Weapon::GOLD_RIFLE, 4, 2));
  EXPECT_EQ(s.crew[0].weapon, Weapon::GOLD_RIFLE);
  EXPECT_EQ(s.crew[1].weapon, Weapon::RIFLE);
  EXPECT_EQ(s.crew[2].weapon, Weapon::GOLD_RIFLE);
}

TEST(RulesItems, GearIsSetThenRaisedByItsEqual) {
  ShipState s = new_ship();
  EXPECT_EQ(give(s, item(ItemType::HULL_PLATING, 2)).text, "New Hull Plating · Lv 2");
  // Two equal pieces make one of the next level, 2 and 2 giving 3.
  EXPECT_EQ(give(s, item(ItemType::HULL_PLATING, 2)).text, "Hull Plating → Lv 3");
  const Told better = give(s, item(ItemType::HULL_PLATING, 4));
  EXPECT_EQ(better.text, "Hull Plating → Lv 4");
  EXPECT_EQ(better.plan, "Legendary Hull Plating equipped — Lv 4");
  // Unlike a replaced cannon, the old plating is not dropped.
  EXPECT_TRUE(better.result.dropped.empty());
  EXPECT_EQ(s.plating, 4);
}

TEST(RulesItems, SuppliesBeyondTheStackStayWhereTheyLie) {
  ShipState s = new_ship();
  Rules::add_supply(s, Supply::SHIELD_SMALL, 3);
  const ItemRecord keg = item(ItemType::SHIELD_SMALL);
  EXPECT_EQ(give(s, keg).text, "+1 Small Shield Keg (4)");
  EXPECT_FALSE(Rules::would_apply(s, keg));
  const Told fifth = give(s, keg);
  EXPECT_EQ(fifth.plan, "Supplies full — Small Shield Keg 4/4");
  // A supply that does not fit is marked as left behind instead of being listed as dropped, as a
  // refused weapon would be.
  EXPECT_TRUE(fifth.result.left_behind);
  EXPECT_TRUE(fifth.result.dropped.empty());
  // The kegs put in with add_supply do not count as collected, and neither does the refused one.
  EXPECT_EQ(s.items_collected, 1);
}

TEST(RulesItems, ACrewmateJoinsWithASword) {
  ShipState s = new_ship();
  EXPECT_EQ(give(s, item(ItemType::CREWMATE)).text, "Crewmate joined 1/1");
  EXPECT_EQ(s.crew[0], (Fighter{100.0, Weapon::SWORD}));
}

// A text may be made long after, and on another machine.
TEST(RulesItems, AResultTellsWhatItWasWhateverBecomesOfTheShip) {
  ShipState s = new_ship();
  // The initialisers run in order, which matters here: the first crewmate takes the only place and
  // the second is refused for that reason.
  const LootResult joined = Rules::apply_item(s, item(ItemType::CREWMATE)),
                   refused = Rules::apply_item(s, item(ItemType::CREWMATE)),
                   harpoon = Rules::apply_item(s, item(ItemType::HARPOON, 1));
  EXPECT_EQ(refused.result_level, 0);
  // The text must come from the result alone. If it looked at the ship, it would now show the crew
  // limit of a larger one instead of 1/1.
  s = ship_of_level(4);
  EXPECT_EQ(Rules::result_text(joined), "Crewmate joined 1/1");
  EXPECT_EQ(Rules::result_text(refused), "Crew full 1/1");
  EXPECT_EQ(Rules::result_text(harpoon), "New Harpoon · Lv 1");
}

TEST(RulesItems, OnlyWhatFillsASlotAnewIsNew) {
  ShipState s = new_ship();
  s.plating = 3;
  s.captain.weapon = Weapon::REVOLVER;
  struct Case {
    ItemRecord item;
    bool is_new;
    int level;
  };
  // The cases share one ship and build on each other: the first cannon fills the empty starboard
  // slot, the second merges and is not new.
  for (const Case& c : {Case{item(ItemType::CANNON), true, 1}, Case{item(ItemType::CANNON), false, 2},
                        Case{item(ItemType::SPYGLASS, 2), true, 2}, Case{item(ItemType::RIFLE, 3), true, 3},
                        Case{item(ItemType::CREWMATE), false, 0}, Case{item(ItemType::SHIELD_SMALL), false, 0},
                        Case{item(ItemType::HULL_PLATING, 2), false, 2}}) {  // refused: it tells its own level
    const LootResult result = Rules::apply_item(s, c.item);
    EXPECT_EQ(result.is_new, c.is_new) << word(c.item.type);
    EXPECT_EQ(result.result_level, c.level) << word(c.item.type);
  }
}

}  // namespace
}  // namespace kav
