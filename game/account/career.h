// What a captain has done, as the account service counts it and the menus show it.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/value_fields.h"
#include "game/rules/words.h"

namespace kav {

using engine::Either;

enum class Ranking { WINS, SUNK, RATING };  // the boards, of battle royales only
inline constexpr engine::Words<Ranking> RANKING_WORDS{"wins", "sunk", "rating"};

// A number for each board.
using ByRanking = engine::ByKind<Ranking, std::int64_t>;

struct CareerTotals {  // of one mode
  std::int64_t matches = 0, wins = 0, top3 = 0, top10 = 0, kills = 0, items = 0;
  std::optional<std::int64_t> lost, best_place, most_kills;
  std::optional<std::int64_t> kd100;  // ships sunk to times sunk, in hundredths
  double afloat_s = 0.0;
  int best_level = 0;
};
constexpr void fields(auto& io, Either<CareerTotals> auto& totals) {
  io("matches", totals.matches);
  io("wins", totals.wins);
  io("top3", totals.top3);
  io("top10", totals.top10);
  io("kills", totals.kills);
  io("items", totals.items);
  io("lost", totals.lost);
  io("best_place", totals.best_place);
  io("most_kills", totals.most_kills);
  io("kd", totals.kd100);
  io("afloat_s", totals.afloat_s);
  io("best_level", totals.best_level);
}

// How a captain stands among all others.
struct Standing {
  std::optional<std::int64_t> rating;
  ByRanking places;                 // 0: none
  std::int64_t need = 0, of = 0;    // matches that are missing before a captain is ranked, of how many
  std::int64_t ranked = 0;          // captains
  bool idle = false;                // lost his places, since he hasn't sailed for long: one match brings them back
  int level = 0;                    // of the ship that stands for the rating
  std::int64_t wins = 0, sunk = 0;  // what he is ranked by
  std::int64_t matches = 0;
  std::optional<std::int64_t> kd100;

  bool operator==(const Standing&) const = default;
};
constexpr void fields(auto& io, Either<Standing> auto& standing) {
  io("v", standing.rating);
  io("r", standing.places, RANKING_WORDS);
  io("need", standing.need);
  io("of", standing.of);
  io("n", standing.ranked);
  io("idle", standing.idle);
  io("lv", standing.level);
  io("w", standing.wins);
  io("s", standing.sunk);
  io("m", standing.matches);
  io("kd", standing.kd100);
}

struct Rival {
  std::string name;
  std::int64_t sunk = 0, sunk_by = 0;
};
constexpr void fields(auto& io, Either<Rival> auto& rival) {
  io("n", rival.name);
  io("sunk", rival.sunk);
  io("sunk_by", rival.sunk_by);
}

// A badge that can be earned, in the service's words.
struct BadgeWords {
  std::string id, title, line;

  bool operator==(const BadgeWords&) const = default;
};
constexpr void fields(auto& io, Either<BadgeWords> auto& badge) {
  io("id", badge.id);
  io("title", badge.title);
  io("line", badge.line);
}

// What a match has brought its captain for good.
struct MatchGains {
  struct Change {
    std::int64_t before = 0, now = 0;

    bool operator==(const Change&) const = default;
  };
  // In the season's hunt. It has a place and a prize in the match that has won it.
  struct Hunted {
    std::int64_t wins = 0, goal = 0, place = 0;
    std::string prize;       // a look, or "coins" where he had it already
    std::int64_t coins = 0;  // then

    bool operator==(const Hunted&) const = default;
  };
  std::string match;  // its id
  Mode mode = Mode::BR;
  bool won = false;
  std::int64_t kills = 0;
  std::int64_t matches = 0, all_wins = 0, all_kills = 0;  // of the career, with this match
  std::optional<Change> rating, place;                    // place 0: none
  std::int64_t need = 0, of = 0;                          // as Standing has them
  std::vector<BadgeWords> unlocked;
  std::int64_t coins = 0, treasure = 0;  // what the last ship afloat finds isn't among the first
  std::optional<Hunted> hunted;          // if this match counts for it

  bool operator==(const MatchGains&) const = default;
};
constexpr void fields(auto& io, Either<MatchGains::Change> auto& change) {
  io("before", change.before);
  io("now", change.now);
}
constexpr void fields(auto& io, Either<MatchGains::Hunted> auto& hunted) {
  io("wins", hunted.wins);
  io("goal", hunted.goal);
  io("place", hunted.place);
  io("prize", hunted.prize);
  io("coins", hunted.coins);
}
constexpr void fields(auto& io, Either<MatchGains> auto& gains) {
  io("match", gains.match);
  io("mode", gains.mode, MODE_WORDS);
  io("won", gains.won);
  io("kills", gains.kills);
  io("matches", gains.matches);
  io("all_wins", gains.all_wins);
  io("all_kills", gains.all_kills);
  io("cr", gains.rating);
  io("r", gains.place);
  io("need", gains.need);
  io("of", gains.of);
  io("unlocked", gains.unlocked);
  io("coins", gains.coins);
  io("treasure", gains.treasure);
  io("hunted", gains.hunted);
}

// All that a captain lets others see of himself.
struct Profile {
  struct Progress {  // towards a badge
    std::string id;
    std::int64_t now = 0, goal = 0;
  };
  struct Badges {  // that there are
    std::int64_t version = 0;
    std::vector<BadgeWords> list;
  };
  std::string name;
  std::optional<Standing> standing;
  CareerTotals br, quick;
  std::vector<Rival> rivals;
  std::vector<std::string> earned;  // ids of badges
  std::vector<Progress> progress;
  std::optional<Badges> badges;  // none: those that whoever asks already has
};
constexpr void fields(auto& io, Either<Profile::Progress> auto& progress) {
  io("id", progress.id);
  io("now", progress.now);
  io("goal", progress.goal);
}
constexpr void fields(auto& io, Either<Profile::Badges> auto& badges) {
  io("v", badges.version);
  io("list", badges.list);
}
constexpr void fields(auto& io, Either<Profile> auto& profile) {
  io("name", profile.name);
  io("cr", profile.standing);
  io("br", profile.br);
  io("quick", profile.quick);
  io("rivals", profile.rivals);
  io("ach", profile.earned);
  io("progress", profile.progress);
  io("defs", profile.badges);
}

// One of the boards, as one captain sees it.
struct Leaderboard {
  struct Row {
    std::int64_t place = 0;
    std::string name;
    std::int64_t wins = 0, sunk = 0, rating = 0, matches = 0;
    std::optional<std::int64_t> kd100;
    std::int64_t moved = 0;  // places up since yesterday
    bool is_friend = false, is_me = false;
  };
  struct Goal {
    std::int64_t place = 0, value = 0;  // the value that it takes
  };
  std::vector<Row> rows;    // the best ones
  std::int64_t ranked = 0;  // captains
  std::optional<Standing> me;
  std::int64_t moved = 0;         // his places
  std::optional<Goal> next, top;  // the place above his; the last one in `rows`, if he isn't there yet
};
constexpr void fields(auto& io, Either<Leaderboard::Row> auto& row) {
  io("r", row.place);
  io("n", row.name);
  io("w", row.wins);
  io("s", row.sunk);
  io("cr", row.rating);
  io("m", row.matches);
  io("kd", row.kd100);
  io("mv", row.moved);
  io("f", row.is_friend);
  io("me", row.is_me);
}
constexpr void fields(auto& io, Either<Leaderboard::Goal> auto& goal) {
  io("r", goal.place);
  io("v", goal.value);
}
constexpr void fields(auto& io, Either<Leaderboard> auto& board) {
  io("rows", board.rows);
  io("n", board.ranked);
  io("me", board.me);
  io("mv", board.moved);
  io("up", board.next);
  io("top", board.top);
}

}  // namespace kav
