// How long something still lasts, and when it ends where the player lives.
#pragma once

#include "game/ui_kits/show/sg_chips.h"

namespace kav {

std::string fmt_day(std::string_view day);  // "2026-11-30" is "NOV 30"; empty for what is no day from 1970 on

enum class LeftForm { COARSE, NARROW, FINE };
enum class LeftUnit { MINUTES, HOURS, DAYS };  // the finest that is told
// "6 d 23 h", "47 h", "GONE"; the day itself while it is far off.
std::string fmt_left(std::int64_t left_s, std::string_view day, LeftForm form = LeftForm::COARSE,
                     LeftUnit finest = LeftUnit::MINUTES);

// What a machine tells of its place: no more than how its clock stands now.
struct Zone {
  int bias = 0;          // minutes east of UTC, daylight saving included
  bool dst = false;      // it is in force
  std::int64_t now = 0;  // unix seconds
};
Zone local_zone(std::int64_t now);
std::string fmt_local(std::int64_t unix_s, const Zone& zone);  // "DEC 1 · 12:00 PM"

class SgTimeTag final : public engine::Panel {
 public:
  SgTimeTag(SG& sg, std::string_view text, double width_pt = 0.0);
  void set_text(std::string_view text);

 private:
  SG& _sg;
  engine::Control* _glass;
  SgLabel* _label;
};

}  // namespace kav
