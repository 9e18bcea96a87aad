// A match as one player has it on his machine, with or without pictures: it turns his time into the match's steps and
// keeps what he is told in the end.
#pragma once

#include "game/match/match_log.h"
#include "game/match/personal_card.h"
#include "game/match/step_clock.h"
#include "game/naval/ship_orders.h"

namespace kav {

class PlayedMatch final : public engine::Listener {
 public:
  PlayedMatch(const MatchSetup& setup, const Models& models);

  Match match;
  DirectOrders orders{match.sim, match.combat, *match.sim.player()};

  void run(double seconds);  // as many steps as that time brings
  double since_step() const { return _clock.since_step(); }

  // Somebody has won; or nobody will, and it has gone on for long enough, up to `until` at least.
  bool is_done(double until = 0.0) const;

  PersonalCard card(bool victory) { return personal_card(match, *match.sim.player(), victory, _end_time); }

 private:
  void on_won(Ship&) { _end_time = match.sim.match_time(); }

  MatchLog _log;
  StepClock _clock;
  std::optional<double> _end_time;  // match time at which somebody won
};

}  // namespace kav
