#include "game/hud/show/loadout.h"

#include <gtest/gtest.h>

#include "tests/game/rules/ships.h"
#include "tests/game/ui_kits/show/shown_kit.h"

namespace kav {
namespace {

TEST(Loadout, IsThatOfTheShip) {
  ShipState ship = ship_of_level(4);
  ship.cannons_port = slots({2, 3});
  ship.captain.weapon = Weapon::GOLD_RIFLE;
  add_crew(ship, {Weapon::SWORD, Weapon::RIFLE, Weapon::SWORD});
  ship.crew[1].hp = 0.0;
  const HudLoadout loadout = loadout_of(ship);
  EXPECT_EQ(loadout.port, (engine::FixedList<int, 4>{2, 3}));
  EXPECT_EQ(loadout.cannons_per_side, SHIP_LEVELS[4].cannons_per_side);
  EXPECT_EQ(loadout.crew, 2);
  EXPECT_EQ(loadout.gun, Weapon::GOLD_RIFLE);
}

TEST(WeaponRow, FitsItsPillsIntoTheRoomThatThereIs) {
  ShownKit shown;
  const WeaponRow::Look card{.pill = {30.0f, 24.0f}, .gap = 4.0, .icon = 30.0, .height = 32.0, .width = 356.0};
  const WeaponRow::Look strip{
      .pill = {18.0f, 18.0f}, .gap = 3.0, .icon = 20.0, .height = 22.0, .width = 244.0, .lead = 6.0};
  WeaponRow::Look narrow = strip;
  narrow.width = 170.0;
  struct Case {
    const WeaponRow::Look& look;
    int level;
    double pill;
    bool compact;
  };
  for (const auto& [look, level, pill, compact] : {Case{card, 1, 30.0, false},
                                                   {card, 2, 30.0, false},
                                                   {card, 3, 27.3, false},
                                                   {card, 4, 19.5, false},
                                                   {strip, 2, 18.0, false},
                                                   {strip, 3, 17.7, false},
                                                   {strip, 4, 16.7, true},
                                                   {narrow, 3, 12.0, false}}) {
    auto& row = shown.root.make<WeaponRow>(shown.kit, look);
    row.show(loadout_of(ship_of_level(level)));
    const std::optional<engine::Rect> first = row.slot_rect({SlotKind::PORT, 0});
    ASSERT_TRUE(first);
    EXPECT_NEAR(first->size.x, pill, 0.06) << level;
    EXPECT_EQ(first->pos.x < 0.0f, compact) << "it begins in the room to the left";
    EXPECT_LE(row.min_size().x, std::max(look.width, 220.0) + 1.0) << level;
  }
}

TEST(WeaponRow, AnUnknownShipTakesNoRoomAndDrawsNothing) {
  ShownKit shown;
  auto& weapons = shown.root.make<WeaponRow>(shown.kit, WeaponRow::Look{});
  auto& gear = shown.root.make<GearRow>(shown.kit, GearRow::Look{});
  EXPECT_EQ(weapons.min_size().x, 0.0f);
  EXPECT_EQ(gear.min_size().x, 0.0f);
  EXPECT_TRUE(shown.drawing().empty());
  EXPECT_FALSE(weapons.slot_rect({SlotKind::PORT, 0}));
}

TEST(GearRow, ShrinksItsChipsAndPulsesWhatHasRisen) {
  ShownKit shown;
  auto& row = shown.root.make<GearRow>(shown.kit, GearRow::Look{.chip = 32.0, .gap = 4.0, .width = 284.0});
  row.place({100, 100});
  for (int level = 1; level <= 4; ++level) {
    row.show(loadout_of(ship_of_level(level)));
    EXPECT_LE(row.min_size().x, 284.01f) << level;
    EXPECT_GE(row.slot_rect({SlotKind::PLATING, 0})->size.x, 20.0f);
  }
  const float resting = shown.drawn().pos.x;
  row.pulse({SlotKind::PLATING, 0}, shown.ui.tweens);
  shown.drawing();
  EXPECT_LT(shown.drawn(0.8).pos.x, resting - 10.0f);
  row.show(loadout_of(ship_of_level(2)));
  EXPECT_LT(shown.drawn(0.1).pos.x, resting - 10.0f) << "also while other things change";
  EXPECT_EQ(shown.drawn(1.0).pos.x, resting);
}

}  // namespace
}  // namespace kav
