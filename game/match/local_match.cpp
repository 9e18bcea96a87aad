#include "game/match/local_match.h"

namespace kav {
namespace {

constexpr double WITHOUT_END_S = 600.0;  // of a match that need not have a winner

}  // namespace

LocalMatch::LocalMatch(const MatchSetup& setup, const Models& models) : PlayedMatch(setup, models) {
  match.events.match_won.connect<&LocalMatch::on_won>(*this);
}

bool LocalMatch::is_done(double until) const {
  if (match.sim.referee.match_over()) return true;
  const bool will_end = match.storm.enabled() && match.setup.ships > 1;
  return !will_end && match.sim.match_time() >= std::max(until, WITHOUT_END_S);
}

}  // namespace kav
