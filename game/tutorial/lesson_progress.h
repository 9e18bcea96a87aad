// How far a player has come in learning the game, over all runs of the program.
#pragma once

#include <string>

namespace kav {

struct LessonProgress {
  bool offered = false;     // he was asked, or has begun by himself
  bool done = false;        // to the end, at least once
  bool skipped = false;     // he declined, or left, and hasn't been to the end since
  int best_step = 0;        // the highest that he has completed, from 1
  int runs = 0, exits = 0;  // begun, and left before the end
  int last_step = 0;        // how many lay behind him when this was written
  bool operator==(const LessonProgress&) const = default;
};

// Without a path nothing is read or kept.
LessonProgress load_progress(const std::string& path);
void save_progress(const std::string& path, const LessonProgress& progress);

}  // namespace kav
