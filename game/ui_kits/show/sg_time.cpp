/*
 * Puts times into short words and shows them on a tag. fmt_left counts down in ever finer units
 * and hands over to fmt_day while the end is a week or more away. fmt_local works from a single
 * reading of the clock, taken by local_zone, and infers from it whether another moment has the
 * same offset. SgTimeTag only compares its text with the word for an ended time to choose its
 * look.
 */
#include "game/ui_kits/show/sg_time.h"

#include <chrono>
#include <ctime>

#include "engine/show/color.h"
#include "engine/text.h"
#include "game/ui_kits/show/sg_shop.h"

namespace kav {
namespace {

using namespace std::chrono;

constexpr std::array<std::string_view, 12> MONTHS{"JAN", "FEB", "MAR", "APR", "MAY", "JUN",
                                                  "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};
constexpr std::int64_t MINUTE = 60, HOUR = 3600, DAY = 86400, WEEK = 7 * DAY;
constexpr std::int64_t FARTHEST = 250'000'000'000;  // s from 1970, some 7,900 years: what a calendar holds
constexpr std::string_view GONE = "GONE";
constexpr engine::Color LIVE = engine::rgb(0xd0eef7);

bool is_digits(std::string_view text) {
  return std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

std::string day_words(const year_month_day& date) {
  return fmt::format("{} {}", MONTHS[static_cast<unsigned>(date.month()) - 1], static_cast<unsigned>(date.day()));
}

std::int64_t seconds_at(const sys_days& day, int minutes) {
  return day.time_since_epoch().count() * DAY + minutes * MINUTE;
}

// Whether daylight saving is in force where the clocks stand `standard` minutes east of UTC in winter.
bool is_summer(int standard, std::int64_t at) {
  const year now = year_month_day(floor<days>(sys_seconds(seconds(at)))).year();
  // From the second Sunday of March to the first of November, at 2:00 by the local clock. At -300
  // that is 120 + 300 = 420 minutes, 7:00 UTC, in March, and 60 + 300 = 360, 6:00 UTC, in
  // November, when the clock is still an hour ahead.
  if (standard >= -600 && standard <= -180) {
    return at >= seconds_at(now / March / Sunday[2], 120 - standard) &&
           at < seconds_at(now / November / Sunday[1], 60 - standard);
  }
  // Here all clocks change at the same moment, 1:00 UTC, so the offset doesn't enter.
  if (standard >= -60 && standard <= 180) {
    return at >= seconds_at(now / March / Sunday[last], 60) && at < seconds_at(now / October / Sunday[last], 60);
  }
  return false;
}

// The winter offset is used only if daylight saving is in force now, the rules above agree with
// that, and they put the other moment outside it. With a bias of -240 in summer, 17:00 UTC on
// December 1 is told at -300, as 12:00 PM. In every other case the present bias stands.
int bias_at(const Zone& zone, std::int64_t at) {
  const int standard = zone.bias - 60;
  const bool known = zone.dst && is_summer(standard, zone.now);
  return known && !is_summer(standard, at) ? standard : zone.bias;
}

}  // namespace

std::string fmt_day(std::string_view day) {
  const std::vector<std::string_view> parts = engine::split(engine::trimmed(day), '-');
  if (parts.size() != 3 || parts[0].size() != 4 || parts[1].size() != 2 || parts[2].size() != 2) return {};
  // Has to come before number, which dereferences the parsed value without a check.
  if (!std::ranges::all_of(parts, is_digits)) return {};
  const auto number = [&](std::size_t part) { return static_cast<unsigned>(*engine::strict_whole(parts[part])); };
  const year_month_day date{year(static_cast<int>(number(0))), month(number(1)), std::chrono::day(number(2))};
  // ok() turns away days such as February 30, which have passed the checks of form.
  return date.ok() && date.year() >= year(1970) ? day_words(date) : std::string();
}

// Units are rounded down, and the order of the tests matters, as each relies on the larger spans
// being gone: 604,799 s is "6 d 23 h", 172,799 s is "47 h". 90 s is "1 min" only in the FINE form
// with MINUTES as the finest unit, else "<1 h".
std::string fmt_left(std::int64_t left_s, std::string_view day, LeftForm form, LeftUnit finest) {
  if (left_s <= 0) return std::string(GONE);
  if (finest == LeftUnit::DAYS || left_s >= WEEK) return fmt_day(day);
  const std::int64_t whole_days = left_s / DAY;
  if (whole_days >= 2 && form == LeftForm::NARROW) return fmt::format("{} d", whole_days);
  if (whole_days >= 2) return fmt::format("{} d {} h", whole_days, left_s % DAY / HOUR);
  if (left_s >= HOUR) return fmt::format("{} h", left_s / HOUR);
  if (form != LeftForm::FINE || finest == LeftUnit::HOURS) return "<1 h";
  return left_s >= MINUTE ? fmt::format("{} min", left_s / MINUTE) : "<1 min";
}

Zone local_zone(std::int64_t now) {
  const std::time_t time = now;
  std::tm local{};
  // If the system can't tell the local time, the zone is UTC without daylight saving.
  if (!localtime_r(&time, &local)) return {.now = now};
  return {static_cast<int>(local.tm_gmtoff / MINUTE), local.tm_isdst > 0, now};
}

std::string fmt_local(std::int64_t unix_s, const Zone& zone) {
  const std::int64_t at = engine::clamp(unix_s, -FARTHEST, FARTHEST);
  const sys_seconds local(seconds(at + bias_at(zone, at) * MINUTE));
  const auto today = floor<days>(local);
  // Since the day was floored and not truncated, the minutes are never negative, even before 1970.
  // Hours 0 and 12 are both written as 12.
  const std::int64_t minutes = (local - today).count() / MINUTE, hour = minutes / 60;
  return fmt::format("{} · {}:{:02} {}", day_words(today), hour % 12 == 0 ? 12 : hour % 12, minutes % 60,
                     hour < 12 ? "AM" : "PM");
}

SgTimeTag::SgTimeTag(SG& sg, std::string_view text, double width_pt) : Panel(nullptr, "SgTimeTag"), _sg(sg) {
  set_min_size({sg.px(width_pt), static_cast<float>(sg.ipx(18.0))});
  set_lie(engine::Lie::CENTER, engine::Lie::CENTER);
  auto& row = make<engine::Row>(sg.whole(4.0));
  row.set_align(engine::Lie::CENTER);
  _glass = &row.make<SgGlyph>(sg, "hourglass", 13.0, LIVE);
  _label = &row.make<SgLabel>(sg, "", TextRole::TAG, LIVE, TextLook{.as_typed = true, .tabular = true});
  // Last, because set_text uses the glyph and the label made above.
  set_text(text);
}

void SgTimeTag::set_text(std::string_view text) {
  const bool gone = text == GONE;
  _label->set_text(text);
  _label->set_color(gone ? SG::TXT : LIVE);
  _glass->set_visible(!gone);
  engine::FlatStyle face = gone ? _sg.flat(engine::with_alpha(SG::WHITE, 0.2), 6.0)
                                : _sg.flat(NIGHT_TINT, 6.0, NIGHT_HEMP, engine::Sides::all(1.0f));
  // Set for both faces, so that the text keeps its place when the time runs out.
  face.content = _sg.sides({6.0f, 0.0f, 6.0f, 0.0f});
  set_style(std::make_shared<engine::FlatStyle>(std::move(face)));
}

}  // namespace kav
