#include "game/ui_kits/show/formats.h"

#include <gtest/gtest.h>

#include "game/ui_kits/show/palette.h"

namespace kav {
namespace {

TEST(Formats, TimesDistancesAndNumerals) {
  for (const auto& [seconds, text] : {std::pair{59.2, "1:00"}, {-3.0, "0:00"}, {3725.0, "62:05"}, {9.4, "0:10"}}) {
    EXPECT_EQ(fmt_time(seconds), text);
  }
  for (const auto& [metres, text] :
       {std::pair{999.6, "1000 m"}, {1000.0, "1.0 km"}, {12345.0, "12.3 km"}, {0.0, "0 m"}}) {
    EXPECT_EQ(fmt_dist(metres), text);
  }
  for (const auto& [number, text] : {std::pair{-2, "0"}, {4, "IV"}, {7, "V"}}) EXPECT_EQ(roman(number), text);
}

TEST(Palette, RaritiesHaveTheColoursOfTheirLevels) {
  EXPECT_EQ(rarity_color(-1), engine::rgb(0xb89968));
  for (const int rare : {1, 2}) EXPECT_EQ(rarity_color(rare), engine::rgb(0x56adff));
  EXPECT_EQ(rarity_color(9), level_color(4));
}

}  // namespace
}  // namespace kav
