// What one kind of play is to the game around it: from the loading of its first match until the player leaves.
#pragma once

#include "game/menus/show/results_screen.h"
#include "game/stage/show/shown_match.h"

namespace kav {

class Teacher;

class Play {
 public:
  virtual ~Play() = default;

  virtual ShownMatch* shown() = 0;  // none until a match is built, and between two

  virtual Mode mode() const = 0;
  struct Progress {
    double share = 0.0;
    std::string doing;
  };
  virtual Progress progress() const = 0;  // of loading
  virtual void begin() = 0;               // what is loaded, now
  virtual MatchResults results() = 0;     // once it has come to them
  virtual void play_again() = 0;
  virtual bool is_done() = 0;  // nothing more happens that a run without a player would wait for

  virtual Teacher* teacher() { return nullptr; }  // none: it isn't a lesson

  virtual void leave_for(std::string_view) {}  // the title, or what comes next, as the log names it

  virtual void run(double dt) = 0;  // real seconds: loads, steps the match, and leads on from one flow to the next
};

}  // namespace kav
