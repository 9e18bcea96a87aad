#include "game/menus/show/career_samples.h"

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
  const auto earned = [](Badge badge) {
    badge.earned = true;
    return badge;
  };
  return {
      earned({"first_blood", "First Broadside", "Send a ship down with your cannons"}),
      {"boarder", "Over the Rail", "Win a fight on another captain's deck"},
      {"repel", "Not On My Deck", "Win a fight on your own deck"},
      {"cut_free", "Loose Again", "Cut the last line that holds you"},
      earned({"level2", "Fresh Planks", "Sail a Level 2 ship"}),
      earned({"level3", "Violet Canvas", "Sail a Level 3 ship"}),
      earned({"gold_ship", "All That Glitters", "Sail a Level 4 ship"}),
      {"gold_rush", "In a Hurry", "Sail a Level 4 ship within 8 minutes"},
      {"win_quick", "Last Sail Standing", "Win a Quick Match"},
      earned({"win_br", "Crowned by the Tide", "Win a Battle Royale"}),
      earned({"podium", "Among the Best", "End a match among the first three"}),
      earned({"regular", "Sea Legs", "Sail 10 matches"}),
      {.id = "old_salt", .title = "Salt in the Beard", .line = "Sail 100 matches", .now = 59, .goal = 100},
      earned({"rival_sunk", "Full Graveyard", "Sink 25 ships"}),
      earned({"no_friends", "Sorry, Mate", "Sink a friend"}),
      {.id = "nemesis", .title = "It Is Personal", .line = "Sink the same friend 5 times", .now = 3, .goal = 5},
      {"giant_slayer", "Small but Loud", "Sink a ship of a higher level"},
      {"clean_sweep", "Five of a Kind", "Sink 5 ships in one match"},
      earned({"captain_hunter", "Hat Trick", "Sink 3 ships in one match"}),
      {"sharpshooter", "Steady Gunner", "Hit 20 times with cannons in one match"},
      {"ramming_speed", "Brakes? What Brakes?", "Wreck a ship by ramming it"},
      {"untouched", "Dry Powder", "Be among the first five without being hit by a cannon"},
      {"pacifist", "Gentle Waves", "Be among the first five without sinking anybody"},
      earned({"iron_shield", "Thick Skin", "Let shields take 5,000 damage"}),
      earned({"shipwright", "Hammer and Tar", "Mend 5,000 of your hull"}),
      {.id = "treasure_hunter", .title = "Finders Keepers", .line = "Open 100 chests", .now = 74, .goal = 100},
      {"legendary_find", "Pure Gold", "Find a Level 4 item"},
      {.id = "hooked", .title = "Gone Fishing", .line = "Land 25 harpoons", .now = 19, .goal = 25},
      {.id = "top_of_party", .title = "First Among Friends", .line = "End above a party of 3 or more", .is_new = true},
      {"full_house", "All Aboard", "Sail in a party of 4 or more"},
  };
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
