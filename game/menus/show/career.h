// What an account knows of its captain, and how the menus write it.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace kav {

struct CareerTotals {  // of one mode
  std::int64_t matches = 0, wins = 0, top3 = 0, top10 = 0, kills = 0, items = 0;
  std::optional<std::int64_t> lost, best_place, most_kills;
  std::optional<std::int64_t> kd100;  // ships sunk to times sunk, in hundredths
  double afloat_s = 0.0;
  int best_level = 0;
};

enum class Ranking { WINS, SUNK, RATING };

struct Standing {
  std::optional<std::int64_t> rating;
  std::array<std::int64_t, 3> places{};  // by Ranking; 0: none
  std::int64_t need = 0, of = 0;         // matches that are missing before a captain is ranked, of how many
  std::int64_t ranked = 0;               // captains
};

struct Rival {
  std::string name;
  std::int64_t sunk = 0, sunk_by = 0;
};

struct Career {
  CareerTotals br, quick;
  std::optional<Standing> standing;  // none: nobody knows it
  std::vector<Rival> rivals;
};

inline constexpr std::string_view DASH = "—";  // for what is missing or not yet earned

std::string place_text(const Standing& standing, Ranking board);  // "#37"; "7 / 10" on the way there
std::string kd_text(std::optional<std::int64_t> kd100);           // "2.82"
std::string win_rate_text(const CareerTotals& totals);            // "11%"

struct Amount {
  std::string number;
  std::string_view unit;
};
std::vector<Amount> sea_time(double seconds);  // 13 h 05 min

}  // namespace kav
