#include "game/online/online_automation.h"

#include "engine/log.h"

namespace kav {
namespace {

constexpr double RESULTS_S = 3.0;

}  // namespace

OnlineAutomation::OnlineAutomation(const LaunchOptions& options, OnlineFlow& flow, const engine::Clock& clock)
    : _options(options), _flow(flow), _clock(clock) {
  const std::string server = options.online.value_or("");
  const Mode mode = options.mode.value_or(Mode::QUICK);
  std::string name = options.name.empty() ? flow.prefs.remembered().name : options.name;
  if (name.empty()) name = flow.new_name();
  engine::log("[kav] online automation: PLAY ONLINE {} as {} ({})", server.empty() ? "<default server>" : server, name,
              word(mode));
  flow.play(name, mode);
}

void OnlineAutomation::frame() {
  const OnlineStatus& status = _flow.status();
  const OnlineState state = status.state == OnlineState::SPECTATE ? OnlineState::DEAD : status.state;
  if (std::exchange(_state, state) != state) {
    _since_ms = _clock.millis();
    const bool is_in = state == OnlineState::HARBOUR || state == OnlineState::LOADING;
    if (_options.account_probe && is_in && !std::exchange(_has_joined, true)) {
      engine::log("acct probe: joined acct={}", status.is_guest ? "guest" : "ok");
    }
  }
  if (_options.start_now && status.can.start_now) {
    engine::log("[kav] online automation: START NOW");
    _flow.start_now();
  }
  if (_options.online_cycles == 0 || !is_over() || _is_done) return;
  ++_matches;
  _is_done = _matches == _options.online_cycles;
  if (_is_done) return engine::log("[kav] online automation: {} matches played, leaving", _matches);
  engine::log("[kav] online automation: Back to harbour (match {} of {})", _matches, _options.online_cycles);
  _flow.back_to_harbour();
}

bool OnlineAutomation::is_over() const {
  const double seconds = static_cast<double>(_clock.millis() - _since_ms) / 1000.0;
  if (_state == OnlineState::RESULTS) return seconds >= RESULTS_S;
  return _state == OnlineState::DEAD && _options.online_back_s >= 0.0 && seconds >= _options.online_back_s;
}

}  // namespace kav
