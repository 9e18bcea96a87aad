// The badges that a captain can earn: what each looks like, and in which order they are shown.
#pragma once

#include <set>

#include "game/account/career.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {

struct BadgeArt {
  int tier = 1;
  std::string_view emblem = "star";
};
BadgeArt badge_art(std::string_view id);  // an unknown one is a plain star

// As the menus show them.
struct Badge {
  std::string id, title, line;
  bool earned = false, is_new = false;  // new: earned, and not yet looked at
  std::int64_t now = 0, goal = 0;       // on the way there; goal 0: nothing counts
};

// All that there are, as a captain has them. `is_new` are ids.
std::vector<Badge> badges_of(const Profile& captain, const std::vector<BadgeWords>& all,
                             const std::set<std::string>& is_new);

BadgeState badge_state(const Badge& badge);
BadgeLook badge_look(const Badge& badge);
double badge_progress(const Badge& badge);  // 0 to 1, or more where somebody went on

// New ones first, then what is earned, then what is closest.
void sort_badges(std::vector<Badge>& badges);

}  // namespace kav
