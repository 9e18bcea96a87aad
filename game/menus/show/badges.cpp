#include "game/menus/show/badges.h"

#include <algorithm>

namespace kav {
namespace {

struct Row {
  std::string_view id;
  BadgeArt art;
};
constexpr std::array<Row, 30> BADGES{{
    {"first_blood", {1, "cannon_l1"}},
    {"boarder", {1, "sword"}},
    {"regular", {1, "anchor"}},
    {"full_house", {1, "crewmate"}},
    {"repel", {2, "crew_armor"}},
    {"cut_free", {2, "harpoon_l1"}},
    {"level2", {2, "ship_l2"}},
    {"podium", {2, "podium"}},
    {"rival_sunk", {2, "skull"}},
    {"no_friends", {2, "captain"}},
    {"giant_slayer", {2, "rifle"}},
    {"captain_hunter", {2, "cannon_l2"}},
    {"sharpshooter", {2, "spyglass_l2"}},
    {"ramming_speed", {2, "hull_plating"}},
    {"iron_shield", {2, "shield_small"}},
    {"shipwright", {2, "repair"}},
    {"treasure_hunter", {2, "chest"}},
    {"hooked", {2, "harpoon_l2"}},
    {"top_of_party", {2, "star"}},
    {"level3", {3, "ship_l3"}},
    {"win_quick", {3, "trophy"}},
    {"old_salt", {3, "barrel"}},
    {"nemesis", {3, "revolver"}},
    {"clean_sweep", {3, "cannon_l3"}},
    {"pacifist", {3, "flag"}},
    {"legendary_find", {3, "crate"}},
    {"gold_ship", {4, "ship_l4"}},
    {"gold_rush", {4, "hourglass"}},
    {"win_br", {4, "crown"}},
    {"untouched", {4, "shield_big"}},
}};

int rank(const Badge& badge) {
  return badge.is_new                                 ? 0
         : badge_state(badge) == BadgeState::ON       ? 1
         : badge_state(badge) == BadgeState::PROGRESS ? 2
                                                      : 3;
}

}  // namespace

BadgeArt badge_art(std::string_view id) {
  const auto* const row = std::ranges::find(BADGES, id, &Row::id);
  return row == BADGES.end() ? BadgeArt() : row->art;
}

std::vector<Badge> badges_of(const Profile& captain, const std::vector<BadgeWords>& all,
                             const std::set<std::string>& is_new) {
  std::vector<Badge> badges;
  for (const BadgeWords& words : all) {
    badges.push_back({.id = words.id,
                      .title = words.title,
                      .line = words.line,
                      .earned = std::ranges::count(captain.earned, words.id) > 0,
                      .is_new = is_new.contains(words.id)});
    Badge& badge = badges.back();
    const auto on_the_way = std::ranges::find(captain.progress, words.id, &Profile::Progress::id);
    if (on_the_way != captain.progress.end())
      std::tie(badge.now, badge.goal) = std::tie(on_the_way->now, on_the_way->goal);
  }
  return badges;
}

BadgeState badge_state(const Badge& badge) {
  if (badge.earned || badge.is_new) return BadgeState::ON;
  return badge.goal > 0 ? BadgeState::PROGRESS : BadgeState::OFF;
}

BadgeLook badge_look(const Badge& badge) {
  const BadgeArt art = badge_art(badge.id);
  return {.tier = art.tier,
          .state = badge_state(badge),
          .emblem = std::string(art.emblem),
          .progress = badge_progress(badge),
          .is_new = badge.is_new};
}

double badge_progress(const Badge& badge) {
  return badge.goal > 0 ? static_cast<double>(badge.now) / static_cast<double>(badge.goal) : 0.0;
}

void sort_badges(std::vector<Badge>& badges) {
  std::ranges::stable_sort(badges, [](const Badge& a, const Badge& b) {
    if (rank(a) != rank(b)) return rank(a) < rank(b);
    return badge_state(a) == BadgeState::PROGRESS && badge_progress(a) > badge_progress(b);
  });
}

}  // namespace kav
