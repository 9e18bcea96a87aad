/*
 * Checks the state of a ship outside battle: its starting values, levelling up, supplies, crew,
 * and the lists drawn from it. Most cases write the fields directly, then call a rule that checks
 * or recomputes what depends on them. Levelling up reads weapon slots and raises the limits, so
 * progress afterwards is measured against the new level. The last cases turn a ship into a list of
 * items or a snapshot of levels, where order matters.
 */
#include <gtest/gtest.h>

#include "tests/game/rules/ships.h"

namespace kav {
namespace {

TEST(RulesShip, ANewShipHasOneLoadedCannonAndNoShield) {
  const ShipState s = new_ship();
  EXPECT_EQ(s.hull_hp, 300.0);
  EXPECT_EQ(s.hull_max, 300.0);
  EXPECT_EQ(s.shield, 0.0);
  EXPECT_EQ(s.shield_max, 150.0);
  EXPECT_EQ(s.captain, (Fighter{200.0, Weapon::SWORD}));
  EXPECT_EQ(Rules::loaded_cannons(s, Side::PORT), 1);
  EXPECT_EQ(Rules::loaded_cannons(s, Side::STARBOARD), 0);
}

TEST(RulesShip, LevelsOutsideTheTablesAreClamped) {
  // Level 0 is read as level 1 and level 9 as level 4.
  EXPECT_EQ(Rules::shield_max_for(0), 150.0);
  EXPECT_EQ(Rules::shield_max_for(9), 675.0);
  // The limit counts both sides together.
  EXPECT_EQ(Rules::caps(9).cannons, 8);
  EXPECT_EQ(Rules::weapon_for_level(0), Weapon::SWORD);
  EXPECT_EQ(Rules::weapon_for_level(9), Weapon::GOLD_RIFLE);
}

TEST(RulesShip, ALevelAddsItsHullButNoShield) {
  ShipState s = new_ship();
  s.hull_hp = 200.0;
  s.shield = 40.0;
  s.cannons_port = s.cannons_starboard = s.harpoons = slots({2});
  EXPECT_TRUE(Rules::check_level_up(s));
  EXPECT_EQ(s.level, 2);
  // The ship gains the difference between the two maximum hulls, 200 + (550 - 300), so old damage
  // stays.
  EXPECT_EQ(s.hull_hp, 450.0);
  EXPECT_EQ(s.hull_max, 550.0);
  EXPECT_EQ(s.shield, 40.0);
  EXPECT_EQ(s.shield_max, 275.0);
  // The set that earned this level is not enough for the next, so a second check changes nothing.
  EXPECT_FALSE(Rules::check_level_up(s));
}

TEST(RulesShip, ALevelNeedsItsFullSet) {
  struct Case {
    int level;
    std::initializer_list<int> port, starboard, harpoons;
    L4Rule rule;
    int reached, cannons_missing, harpoons_missing, below_level;  // after levelling up
  };
  const auto strict = L4Rule::STRICT, cannons = L4Rule::CANNONS;
  const Case cases[] = {
      {1, {2}, {}, {2}, strict, 1, 1, 0, 0},
      {1, {2}, {1}, {2}, strict, 1, 0, 0, 1},
      {2, {3, 3}, {3, 3}, {3}, strict, 2, 0, 1, 0},
      {2, {3, 3}, {3, 3}, {3, 3}, strict, 3, 2, 1, 6},
      {3, {4, 4, 4}, {4, 4, 4}, {3, 3, 3}, strict, 3, 0, 0, 3},
      {3, {4, 4, 4}, {4, 4, 4}, {4, 4, 4}, strict, 4, 2, 1, 0},
      {3, {4, 4, 4}, {4, 4, 4}, {3, 3, 3}, cannons, 4, 2, 1, 0},
      {2, {3, 3}, {3, 3}, {2, 2}, cannons, 2, 0, 0, 2},  // the rule is about level 4 alone
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(&c - cases);
    ShipState s = ship_of_level(c.level);
    s.cannons_port = slots(c.port);
    s.cannons_starboard = slots(c.starboard);
    s.harpoons = slots(c.harpoons);
    s.l4_rule = c.rule;
    Rules::check_level_up(s);
    const LevelUpProgress p = Rules::level_up_progress(s);
    EXPECT_EQ(s.level, c.reached);
    EXPECT_EQ(p.cannons_missing, c.cannons_missing);
    EXPECT_EQ(p.harpoons_missing, c.harpoons_missing);
    EXPECT_EQ(p.below_level, c.below_level);
    EXPECT_EQ(p.max, c.reached == 4);
    // Whatever was ready has already been used by the check above.
    EXPECT_FALSE(p.ready);
  }
}

TEST(RulesShip, SuppliesStopAtTheirStack) {
  ShipState s = new_ship();
  EXPECT_EQ(Rules::add_supply(s, Supply::SHIELD_SMALL, 2), 2);
  // The return value is what really fitted: the stack holds 4, so 2 of the 3 go in.
  EXPECT_EQ(Rules::add_supply(s, Supply::SHIELD_SMALL, 3), 2);
  // A negative amount takes nothing away.
  EXPECT_EQ(Rules::add_supply(s, Supply::SHIELD_SMALL, -1), 0);
  Rules::add_supply(s, Supply::REPAIR_BIG);
  EXPECT_EQ(Rules::supplies_total(s), 5);
  EXPECT_EQ(Rules::supplies_total(s, SupplyAction::REPAIR), 1);
}

TEST(RulesShip, TheBestLevelFallsWithTheCrewmateWhoHeldIt) {
  ShipState s = new_ship();
  add_crew(s, {Weapon::GOLD_RIFLE, Weapon::REVOLVER});
  Rules::recompute_best_level(s);
  EXPECT_EQ(s.best_level, 4);
  s.crew[0].hp = 0.0;
  // Removing the dead also brings the best level down, with no separate call to recompute it.
  Rules::remove_dead_crew(s);
  ASSERT_EQ(s.crew.size(), 1u);
  EXPECT_EQ(s.crew[0].weapon, Weapon::REVOLVER);
  EXPECT_EQ(s.best_level, 2);
}

TEST(RulesShip, AllItemsListsTheLivingAndTheirGuns) {
  ShipState s = new_ship();
  s.harpoons = slots({2});
  s.plating = 3;
  s.supplies[Supply::REPAIR_BIG] = 1;
  add_crew(s, {Weapon::REVOLVER, Weapon::REVOLVER, Weapon::SWORD, Weapon::REVOLVER, Weapon::GOLD_RIFLE});
  // The dead fighter appears neither as a crewmate nor with his gold rifle.
  s.crew.back().hp = 0.0;
  const ItemRecord mate = Items::make(ItemType::CREWMATE, 0, 1);
  const ItemList expected{Items::make(ItemType::CANNON, 0, 1),
                          Items::make(ItemType::HARPOON, 0, 2),
                          mate,
                          mate,
                          mate,
                          mate,
                          Items::make_gun(Weapon::REVOLVER, 2, 2),
                          Items::make_gun(Weapon::REVOLVER, 2, 1),
                          Items::make(ItemType::HULL_PLATING, 0, 3),
                          Items::make(ItemType::REPAIR_BIG, 0, 1)};
  EXPECT_EQ(Rules::all_items(s), expected);
}

TEST(RulesShip, ChangesNameANewCrewmateOnceAndArmourOnce) {
  ShipState s = new_ship();
  add_crew(s, {Weapon::SWORD});
  // The snapshot is taken before the ship changes, as the differences come from comparing two of
  // them.
  const LevelSlots before = Rules::level_slots(s);
  add_crew(s, {Weapon::SWORD});
  s.crew[0].weapon = Weapon::RIFLE;
  s.crew_armor = 2;
  s.harpoons = slots({1});
  const std::vector<LevelChange> expected{{{SlotKind::HARPOON, 0}, 0, 1},
                                          {{SlotKind::CREW_ARMOR}, 0, 2},
                                          {{SlotKind::CREW_WEAPON, 0}, 1, 3},
                                          {{SlotKind::CREW, 1}, 0, 2}};
  const LevelChanges changes = Rules::level_changes(before, Rules::level_slots(s));
  // Stops here if the counts differ, since the loop would read past the end of the shorter list.
  ASSERT_EQ(changes.size(), expected.size());
  for (std::size_t i = 0; i < expected.size(); ++i) {
    SCOPED_TRACE(i);
    EXPECT_EQ(changes[i].slot, expected[i].slot);
    EXPECT_EQ(changes[i].old_level, expected[i].old_level);
    EXPECT_EQ(changes[i].new_level, expected[i].new_level);
  }
}

}  // namespace
}  // namespace kav
