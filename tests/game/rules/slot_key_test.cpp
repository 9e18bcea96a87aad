#include "game/rules/slot_key.h"

#include <gtest/gtest.h>

#include "game/rules/kav_items.h"

namespace kav {
namespace {

TEST(SlotKey, HasATextAndALabel) {
  struct Row {
    SlotKey key;
    std::string_view text, label;
  };
  for (const Row& row :
       {Row{{SlotKind::PORT, 0}, "p0", "Port 1"}, Row{{SlotKind::STARBOARD, 3}, "s3", "Starboard 4"},
        Row{{SlotKind::HARPOON, 1}, "h1", "Harpoon 2"}, Row{{SlotKind::CREW, 0}, "crew0", "Crew 1"},
        Row{{SlotKind::CREW_WEAPON, 9}, "crew9_weapon", "Crew 10"},
        Row{{SlotKind::CAPTAIN_WEAPON}, "captain_weapon", "Captain"}, Row{{SlotKind::SPYGLASS}, "spyglass", "Spyglass"},
        Row{{SlotKind::CREW_ARMOR}, "crew_armor", "Crew Armor"},
        Row{{SlotKind::CAPTAIN_ARMOR}, "captain_armor", "Captain Armor"},
        Row{{SlotKind::PLATING}, "plating", "Hull Plating"}, Row{{SlotKind::SUPPLY, 2}, "repair_small", "Patch Kit"}}) {
    EXPECT_EQ(to_text(row.key), row.text);
    EXPECT_EQ(Items::slot_label(row.key), row.label);
  }
  for (const SlotKey none : {SlotKey{}, {SlotKind::PORT, 4}, {SlotKind::PORT, -1}, {SlotKind::SUPPLY, 9}}) {
    EXPECT_EQ(to_text(none), "");
  }
}

}  // namespace
}  // namespace kav
