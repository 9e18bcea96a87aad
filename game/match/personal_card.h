// What a captain is told about his match once it is over for him.
#pragma once

#include <optional>
#include <string>

#include "game/rules/words.h"

namespace kav {

class Match;
class Ship;

struct PersonalCard {
  // The ship that ended his match, or won it.
  struct Other {
    std::string name;
    int level = 0;
  };

  Mode mode = Mode::QUICK;
  bool victory = false;
  int place = 1, total = 1;
  int eliminations = 0, items = 0, best_level = 1;
  double time_s = 0.0;       // until the end: his own, or that of the match
  std::optional<Cause> how;  // none: his ship floats
  std::optional<Other> killer;
  std::optional<Other> winner;  // of a match that he lost; none while it goes on
};

// Of the captain of a ship. `end_time` is the match second at which somebody won, if that is so.
PersonalCard personal_card(const Match& match, const Ship& ship, bool victory, std::optional<double> end_time);

std::string text(const PersonalCard& card);               // in one line, for the log
std::string_view ending(const PersonalCard& card);        // of his ship, as a headline
std::string_view killer_words(const PersonalCard& card);  // before the killer's name, if there is one

}  // namespace kav
