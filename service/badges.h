// What each badge takes.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace kav::service {

struct BadgeRule {
  std::string_view id;
  std::string_view deed;     // a member of Deeds, or one that CareerDesk adds to them
  std::int64_t goal = 1;     // so often
  bool in_one_match = true;  // or over all
};
inline constexpr std::int64_t BADGES_VERSION = 2;  // raised whenever their words change
inline constexpr std::array<BadgeRule, 30> BADGE_RULES{{
    {"first_blood", "cannon_kills"},
    {"boarder", "boardings"},
    {"repel", "repelled"},
    {"cut_free", "lines_cut"},
    {"level2", "level", 2},
    {"level3", "level", 3},
    {"gold_ship", "level", 4},
    {"gold_rush", "gold_rush"},
    {"win_quick", "win_quick"},
    {"win_br", "win_br"},
    {"podium", "top3"},
    {"regular", "matches", 10, false},
    {"old_salt", "matches", 100, false},
    {"rival_sunk", "kills", 25, false},
    {"no_friends", "friends_sunk"},
    {"nemesis", "same_friend", 5},
    {"giant_slayer", "giant_kills"},
    {"clean_sweep", "kills", 5},
    {"captain_hunter", "kills", 3},
    {"sharpshooter", "hits", 20},
    {"ramming_speed", "ram_kills"},
    {"untouched", "untouched"},
    {"pacifist", "pacifist"},
    {"iron_shield", "absorbed", 5000, false},
    {"shipwright", "repaired", 5000, false},
    {"treasure_hunter", "chests", 100, false},
    {"legendary_find", "best_item", 4},
    {"hooked", "harpoons", 25, false},
    {"top_of_party", "top_of_party"},
    {"full_house", "party", 4},
}};

}  // namespace kav::service
