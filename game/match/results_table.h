// How a whole match ended, captain by captain.
#pragma once

#include <string>
#include <vector>

namespace kav {

class Match;

struct ResultsRow {
  int id = 0;
  std::string name;
  int place = 0;  // 0: none yet
  int kills = 0, items = 0, best_level = 1;
  double alive_s = 0.0;
  bool crew_sailed = false;  // a caretaker, for more than half of that time
};

// The winner first; of equal places the lower id. Empty as long as nobody has won.
std::vector<ResultsRow> results_table(const Match& match);

}  // namespace kav
