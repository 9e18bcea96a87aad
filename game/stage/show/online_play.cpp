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
  const OnlineStatus& status = _online.status();
  _stage.flow.set(flow_at(status.state));
  if (status.state == OnlineState::RESULTS && std::exchange(_ships_told, status.match.table.size()) == 0 &&
      _ships_told > 0) {
    _stage.flow.changed.emit();
  }
}

MatchResults OnlinePlay::results() {
  const auto& match = _online.status().match;
  return {.card = match.card.value_or(PersonalCard()), .table = match.table, .my_id = match.my_ship, .online = true};
}

}  // namespace kav
