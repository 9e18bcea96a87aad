// How the results tell what a match has brought its captain for good.
#pragma once

#include "game/menus/show/career.h"

namespace kav {

struct GainRow {
  std::string_view words;
  std::optional<std::int64_t> gain;  // none: a place, which `moved` tells of
  std::string total;
  int moved = 0;  // places up
};
std::vector<GainRow> gain_rows(Mode mode, const MatchGains& gains);  // three at most

}  // namespace kav
