#include "game/match/played_match.h"

namespace kav {

PlayedMatch::PlayedMatch(const MatchSetup& setup, const Models& models) : match(setup, models), _log(match) {
  match.events.match_won.connect<&PlayedMatch::on_won>(*this);
}

void PlayedMatch::run(double seconds) {
  for (int due = _clock.advance(seconds); due > 0; --due) match.step();
}

}  // namespace kav
