// What an account knows of its captain, and how the menus write it.
#pragma once

#include "game/account/career.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {

struct HuntMark {
  std::string text;
  bool leads_to_rules = false;
  bool operator==(const HuntMark&) const = default;
};

struct Career {
  CareerTotals br, quick;
  std::optional<Standing> standing;  // none: nobody knows it
  std::vector<Rival> rivals;
  std::optional<HuntMark> hunt;  // of the season; none: he has no part in it
};

inline constexpr std::string_view DASH = "—";  // for what is missing or not yet earned

std::int64_t difference(std::int64_t a, std::int64_t b);  // a − b, whatever numbers an account tells

std::string place_text(const Standing& standing, Ranking board);  // "#37"; "7 / 10" on the way there
std::string kd_text(std::optional<std::int64_t> kd100);           // "2.82"
std::string win_rate_text(const CareerTotals& totals);            // "11%"

// The number that a card is about. A dash in its place stays small, since it would look like a bar.
void add_number(SG& sg, engine::Control& in, std::string_view text, double room_pt,
                std::initializer_list<TextRole> roles, const engine::Color& color);

// With the ship that stands for his rating, or his initial.
std::unique_ptr<SgPorthole> captain_porthole(SG& sg, double size_pt, std::string_view name,
                                             const std::optional<Standing>& standing);

struct Amount {
  std::string number;
  std::string_view unit;
};
std::vector<Amount> sea_time(double seconds);  // 13 h 05 min

}  // namespace kav
