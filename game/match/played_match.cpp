#include "game/match/played_match.h"

namespace kav {
namespace {

constexpr double WITHOUT_END_S = 600.0;  // of a match that need not have a winner

}  // namespace

PlayedMatch::PlayedMatch(const MatchSetup& setup, const Models& models) : match(setup, models), _log(match) {
  match.events.match_won.connect<&PlayedMatch::on_won>(*this);
}

void PlayedMatch::run(double seconds) {
  for (int due = _clock.advance(seconds); due > 0; --due) match.step();
}

bool PlayedMatch::is_done(double until) const {
  if (match.sim.referee.match_over()) return true;
  const bool will_end = match.storm.enabled() && match.setup.ships > 1;
  return !will_end && match.sim.match_time() >= std::max(until, WITHOUT_END_S);
}

}  // namespace kav
