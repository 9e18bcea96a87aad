// A match that is decided on the player's own machine. It keeps what he is told in the end.
#pragma once

#include "game/match/personal_card.h"
#include "game/match/played_match.h"

namespace kav {

class LocalMatch final : public PlayedMatch {
 public:
  LocalMatch(const MatchSetup& setup, const Models& models);

  ShipOrders& orders() override { return _orders; }
  void step() override { match.step(); }

  // Somebody has won; or nobody will, and it has gone on for long enough, up to `until` at least.
  bool is_done(double until = 0.0) const;

  PersonalCard card(bool victory) { return personal_card(match, *match.sim.player(), victory, _end_time); }

 private:
  void on_won(Ship&) { _end_time = match.sim.match_time(); }

  DirectOrders _orders{match.sim, match.combat, *match.sim.player()};
  std::optional<double> _end_time;  // match time at which somebody won
};

}  // namespace kav
