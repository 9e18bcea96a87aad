// What a match has brought its captain for good.
#pragma once

#include "game/menus/show/badges.h"
#include "game/menus/show/career.h"
#include "game/rules/words.h"

namespace kav {

struct MatchGains {
  struct Change {
    std::int64_t before = 0, now = 0;
  };
  bool won = false;
  std::int64_t kills = 0;
  std::int64_t matches = 0, all_wins = 0, all_kills = 0;  // of the career, with this match
  std::optional<Change> rating, place;                    // place 0: none
  std::int64_t need = 0, of = 0;                          // as Standing has them
  std::vector<Badge> unlocked;
};

struct GainRow {
  std::string_view words;
  std::optional<std::int64_t> gain;  // none: a place, which `moved` tells of
  std::string total;
  int moved = 0;  // places up
};
std::vector<GainRow> gain_rows(Mode mode, const MatchGains& gains);  // three at most

}  // namespace kav
