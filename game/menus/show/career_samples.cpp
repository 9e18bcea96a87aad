#include "game/menus/show/career_samples.h"

#include "game/account/badge_words.h"
#include "game/menus/show/badges_page.h"
#include "game/menus/show/career_page.h"

namespace kav {
namespace {

template <class Page>
Page& add_page(SG& sg, engine::Control& screen) {
  auto& page = screen.make<Page>(sg);
  page.place(sg.page().pos, sg.page().size);
  return page;
}

constexpr std::array PAGES{
    GalleryPage{"CAREER",
                [](SG& sg, engine::Control& screen) { add_page<CareerPage>(sg, screen).fill(sample_career()); }},
    GalleryPage{"NEWCOMER",
                [](SG& sg, engine::Control& screen) {
                  add_page<CareerPage>(sg, screen).fill({.standing = Standing{.need = 10, .of = 10}});
                }},
    GalleryPage{"BADGES",
                [](SG& sg, engine::Control& screen) { add_page<BadgesPage>(sg, screen).fill(sample_badges()); }},
};

}  // namespace

std::span<const GalleryPage> career_pages() { return PAGES; }

Career sample_career() {
  return {
      .br = {.matches = 38,
             .wins = 4,
             .top3 = 9,
             .top10 = 17,
             .kills = 96,
             .items = 612,
             .lost = 34,
             .best_place = 1,
             .most_kills = 4,
             .kd100 = 282,
             .afloat_s = 47100.0,
             .best_level = 4},
      .quick = {.matches = 21,
                .wins = 0,
                .top3 = 4,
                .top10 = 13,
                .kills = 39,
                .items = 188,
                .lost = 21,
                .best_place = 2,
                .most_kills = 3,
                .kd100 = 186,
                .afloat_s = 10080.0,
                .best_level = 4},
      .standing = Standing{.rating = 321, .places = {37, 52, 29}, .of = 10, .ranked = 1842},
      .rivals = {{"Ottoline", 7, 4}, {"Pellwick", 5, 6}, {"Mary Hawkridge", 3, 3}, {"Juno", 2, 0}, {"Grisk", 1, 2}}};
}

std::vector<Badge> sample_badges() {
  constexpr std::array<std::string_view, 12> EARNED{"first_blood", "level2",         "level3",      "gold_ship",
                                                    "win_br",      "podium",         "regular",     "rival_sunk",
                                                    "no_friends",  "captain_hunter", "iron_shield", "shipwright"};
  std::vector<Badge> badges;
  for (const BadgeWords& words : badge_words()) {
    badges.push_back({words.id, words.title, words.line, std::ranges::count(EARNED, words.id) > 0});
    const auto on_the_way = [&](std::string_view id, std::int64_t now, std::int64_t goal) {
      if (words.id == id) std::tie(badges.back().now, badges.back().goal) = std::tuple(now, goal);
    };
    on_the_way("old_salt", 59, 100);
    on_the_way("nemesis", 3, 5);
    on_the_way("treasure_hunter", 74, 100);
    on_the_way("hooked", 19, 25);
    badges.back().is_new = words.id == "top_of_party";
  }
  return badges;
}

MatchGains sample_gains() {
  return {.kills = 4,
          .matches = 60,
          .all_wins = 4,
          .all_kills = 100,
          .rating = MatchGains::Change{311, 321},
          .place = MatchGains::Change{31, 29},
          .of = 10,
          .unlocked = {{"top_of_party", "First Among Friends", ""}}};
}

}  // namespace kav
