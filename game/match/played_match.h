// A match as one player has it on his machine, with or without pictures. Where it is decided, here or on a server, only
// those know who make it.
#pragma once

#include "game/match/match_log.h"
#include "game/match/step_clock.h"
#include "game/naval/ship_orders.h"

namespace kav {

class PlayedMatch : public engine::Listener {
 public:
  PlayedMatch(const MatchSetup& setup, const Models& models) : match(setup, models) {}
  virtual ~PlayedMatch() = default;

  Match match;
  virtual ShipOrders& orders() = 0;  // to the player's ship

  virtual void step() = 0;
  void run(double seconds) {  // as many steps as that time brings
    for (int due = _clock.advance(seconds); due > 0; --due) step();
  }
  double since_step() const { return _clock.since_step(); }

 private:
  StepClock _clock;
  MatchLog _log{match};
};

}  // namespace kav
