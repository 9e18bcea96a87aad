#include "game/ui_kits/show/sg_time.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

TEST(SgTime, DaysAreReadStrictly) {
  EXPECT_EQ(fmt_day("2026-11-30"), "NOV 30");
  EXPECT_EQ(fmt_day(" 2028-02-29 "), "FEB 29");
  for (const char* none :
       {"2026-02-29", "1969-12-31", "2026-1-05", "+026-01-05", "2026-13-01", "", "--", "2026-01-05-"}) {
    EXPECT_EQ(fmt_day(none), "") << none;
  }
}

TEST(SgTime, WhatIsLeftIsToldInFewWords) {
  const auto left = [](std::int64_t seconds, LeftForm form = LeftForm::COARSE, LeftUnit finest = LeftUnit::MINUTES) {
    return fmt_left(seconds, "2026-11-30", form, finest);
  };
  EXPECT_EQ(left(1728000), "NOV 30");
  EXPECT_EQ(left(604799), "6 d 23 h");
  EXPECT_EQ(left(172800), "2 d 0 h");
  EXPECT_EQ(left(172799), "47 h");
  EXPECT_EQ(left(3599), "<1 h");
  EXPECT_EQ(left(0), "GONE");
  EXPECT_EQ(left(INT64_MIN), "GONE");
  EXPECT_EQ(left(604799, LeftForm::NARROW), "6 d");
  EXPECT_EQ(left(3599, LeftForm::FINE), "59 min");
  EXPECT_EQ(left(59, LeftForm::FINE), "<1 min");
  EXPECT_EQ(left(3599, LeftForm::FINE, LeftUnit::HOURS), "<1 h");
  EXPECT_EQ(left(59, LeftForm::FINE, LeftUnit::DAYS), "NOV 30");
}

TEST(SgTime, AnInstantIsToldInThePlayersTimeOfThatDay) {
  constexpr std::int64_t JULY = 1783080000, DECEMBER = 1796126400;  // 3 July and 1 December 2026, 12:00 UTC
  struct Case {
    Zone zone;
    std::int64_t at;
    const char* text;
  };
  for (const Case& c :
       {Case{{0, false, JULY}, DECEMBER, "DEC 1 · 12:00 PM"}, Case{{-240, true, JULY}, DECEMBER, "DEC 1 · 7:00 AM"},
        Case{{120, true, JULY}, DECEMBER, "DEC 1 · 1:00 PM"}, Case{{660, true, JULY}, DECEMBER, "DEC 1 · 11:00 PM"},
        Case{{120, true, JULY}, 1792889999, "OCT 25 · 2:59 AM"},
        Case{{120, true, JULY}, 1792890000, "OCT 25 · 2:00 AM"},
        Case{{60, false, DECEMBER}, JULY, "JUL 3 · 1:00 PM"}}) {
    EXPECT_EQ(fmt_local(c.at, c.zone), c.text);
  }
  fmt_local(INT64_MAX, {60, true, INT64_MIN});  // survives
}

}  // namespace
}  // namespace kav
