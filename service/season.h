// What the shop sells and what can be won: a file that the host changes as he likes.
#pragma once

#include "game/account/shop.h"

namespace kav::service {

struct Season {
  int number = 1;  // with another one the hunt begins anew
  Catalogue shop;
  std::string prize;  // a look, for the hunt's winners
  std::string hunt_rules;
};
std::string first_season(std::int64_t now);  // the file as it is to begin with
tl::expected<Season, std::string> parse_season(std::string_view json);

}  // namespace kav::service
