#include "game/rules/slot_key.h"

#include <gtest/gtest.h>

#include "game/rules/kav_items.h"

namespace kav {
namespace {

TEST(SlotKey, ReadsWhatItWrites) {
  const std::pair<std::string_view, std::string_view> labels[] = {
      {"p0", "Port 1"},
      {"s3", "Starboard 4"},
      {"h1", "Harpoon 2"},
      {"crew0", "Crew 1"},
      {"crew9_weapon", "Crew 10"},
      {"captain_weapon", "Captain"},
      {"spyglass", "Spyglass"},
      {"crew_armor", "Crew Armor"},
      {"captain_armor", "Captain Armor"},
      {"plating", "Hull Plating"},
      {"repair_small", "Patch Kit"},
  };
  for (const auto& [text, label] : labels) {
    EXPECT_EQ(to_text(parse_slot(text)), text);
    EXPECT_EQ(Items::slot_label(parse_slot(text)), label);
  }
}

TEST(SlotKey, WhatNamesNoSlotIsNone) {
  for (const std::string_view text : {"", "p", "h", "p4", "p12", "p-1", "p0 ", "crew", "crew10", "crew1_", "sword"}) {
    EXPECT_EQ(parse_slot(text), SlotKey{}) << text;
  }
  EXPECT_EQ(to_text({}), "");
  EXPECT_EQ(to_text({SlotKind::SUPPLY, 9}), "");
}

}  // namespace
}  // namespace kav
