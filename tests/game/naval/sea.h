// A match without bots, for tests that step only what they look at.
#pragma once

#include "game/match/match.h"

namespace kav {

inline const Models& no_models() {
  static const Models models{engine::Value()};
  return models;
}

// By sinking all others.
inline void let_win(Ship& winner, Sim& sim) {
  for (Ship& other : sim.ships()) {
    if (&other != &winner) sim.referee.eliminate(other, &winner, Cause::SUNK);
  }
}

struct Sea : Match {
  Sea(Mode mode, int ships) : Match({.mode = mode, .seed = 3, .ships = ships}, no_models()) { bots.reset(); }
  Sea(Mode mode, int ships, World given_world, Role role = Role::LOCAL)
      : Match({.mode = mode, .seed = 3, .ships = ships, .role = role}, no_models(), std::move(given_world)) {
    bots.reset();
  }
  void run(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) step();
  }
};

}  // namespace kav
