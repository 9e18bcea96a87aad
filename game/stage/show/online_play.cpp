#include "game/stage/show/online_play.h"

namespace kav {
namespace {

Flow flow_at(OnlineState state) {
  switch (state) {
    case OnlineState::TITLE:
      return Flow::TITLE;
    case OnlineState::JOINING:
      return Flow::JOINING;
    case OnlineState::ERROR:
      return Flow::FAILED;
    case OnlineState::HARBOUR:
      return Flow::HARBOUR;
    case OnlineState::LOADING:
      return Flow::LOADING;
    case OnlineState::COUNTDOWN:
      return Flow::COUNTDOWN;
    case OnlineState::PLAYING:
      return Flow::PLAYING;
    case OnlineState::DEAD:
    case OnlineState::SPECTATE:
      return Flow::DEAD;
    case OnlineState::WON:
      return Flow::WON;
    case OnlineState::RESULTS:
      return Flow::RESULTS;
  }
  return Flow::TITLE;
}

}  // namespace

OnlinePlay::OnlinePlay(const Stage& stage, OnlineFlow& online) : _stage(stage), _online(online) {
  _stage.flow.pause_stops_match = false;
  _online.match_ends.connect(*this, [this] { _shown.reset(); });
}

void OnlinePlay::run(double) {
  if (_online.match() && !_shown) _shown = std::make_unique<ShownMatch>(_stage, *_online.match());
  _stage.flow.set(flow_at(_online.status().state));
}

MatchResults OnlinePlay::results() {
  const auto& match = _online.status().match;
  return {match.card.value_or(PersonalCard()), match.table, match.my_ship};
}

}  // namespace kav
