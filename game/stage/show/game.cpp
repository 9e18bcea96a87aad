#include "game/stage/show/game.h"

#include <thread>

#include "engine/log.h"

namespace kav {
namespace {

constexpr std::int64_t SEEDS = 1000000007;
constexpr double UNWATCHED_FRAME_S = 1.0 / 30.0;

}  // namespace

Game::Game(const LaunchOptions& options, const MatchAssets& assets, const Machine& machine)
    : _options(options),
      _machine(machine),
      _quality(machine.device, options),
      _stage{_options, _machine, assets, _quality, _actions, _ui, _flow},
      _automation(_options, _machine) {
  engine::log("[kav] boot: quality {} on {} auto={} speed={:.1f}", word(_quality.tier()), machine.device.gpu,
              options.auto_play, options.speed);
  _flow.changed.connect<&Game::on_flow_changed>(*this);
  _play = _automation.jump(_stage);
  if (!_play) start(options.mode.value_or(Mode::QUICK));
}

int Game::run() {
  const engine::Clock& clock = _machine.clock;
  std::int64_t last = clock.micros();
  while (!_exit_code) {
    const std::int64_t now = clock.micros();
    frame(_machine.watched ? static_cast<double>(now - last) / 1e6 : UNWATCHED_FRAME_S);
    last = now;
    const int most = _machine.watched ? _quality.profile().max_fps : 0;
    if (most > 0) {
      std::this_thread::sleep_for(std::chrono::duration<double>(1.0 / most - clock.ms_since(now) / 1000.0));
    }
  }
  return *_exit_code;
}

void Game::frame(double dt) {
  handle_events();
  if (_exit_code) return;  // what was still loading isn't built any more
  _automation.frame(dt);
  run_play(dt);
  _ui.set_window(_machine.display.size());
  _ui.frame(dt);
  _machine.display.show_hand(_ui.hand_cursor());
  draw();
  if (_automation.time_is_up()) quit();
}

void Game::quit(int code) {
  if (_exit_code) return;
  engine::log("[kav] quit (code {})", code);
  _exit_code = code;
}

void Game::start(Mode mode) {
  _play.reset();  // or there would be two matches at once
  _play = std::make_unique<LocalPlay>(_stage, mode, static_cast<std::uint64_t>(_machine.clock.micros() % SEEDS));
}

void Game::set_quality(std::string_view setting) {
  _quality.set_setting(setting);
  if (show()) show()->apply_quality(_quality.profile());
}

// --- the parts of a frame ---------------------------------------------------------------------------------

void Game::handle_events() {
  _actions.next_frame();
  for (const engine::InputEvent& event : _machine.display.poll()) {
    _actions.handle(event);  // whoever uses it, so that all can ask what it meant and what is held
    handle(event);
  }
}

// Goes to whoever lies in front, then to whoever is left, until somebody uses it.
void Game::handle(const engine::InputEvent& event) {
  using Kind = engine::InputEvent::Kind;
  if (event.kind == Kind::CLOSE) return quit();
  const bool used = _ui.handle(event);
  if (event.kind == Kind::FOCUS_LOST) return on_focus_lost();
  if (used || handle_key()) return;
  if (show()) show()->handle(event);
}

// Firing does for the buttons of pages that don't exist yet.
bool Game::handle_key() {
  const bool fires = _actions[Action::FIRE].pressed_by_event();
  if (_actions[Action::PAUSE].pressed_by_event() || (fires && _flow.paused())) {
    _flow.set_paused(!_flow.paused());
  } else if (fires && _flow.now() == Flow::RESULTS) {
    start(_play->match()->match.setup.mode);
  } else if (_actions[Action::MAP].pressed_by_event() && _flow.in_match() && !_flow.paused()) {
    Hud& hud = show()->hud();
    hud.open_chart(!hud.chart_open());
  } else {
    return false;
  }
  return true;
}

void Game::run_play(double dt) {
  const std::int64_t start = _machine.clock.micros();
  if (_flow.match_runs()) _automation.run_ahead(_play->match()->match);
  _play->run(dt);
  const std::int64_t shown = _machine.clock.micros();
  _play->show_match(dt);
  if (!_flow.match_runs()) return;
  _automation.measure(dt, _play->match()->match, static_cast<double>(shown - start) / 1000.0,
                      _machine.clock.ms_since(shown));
}

void Game::draw() {
  if (!_machine.watched && !_automation.needs_picture()) return;
  _machine.renderer.draw(show() ? &show()->scene() : nullptr, &_ui.drawing());
  _automation.after_drawing(_play->match(), _flow.now());
  _machine.display.present();
}

// --- flow and pause ---------------------------------------------------------------------------------------

void Game::on_focus_lost() {
  if (_flow.now() != Flow::PLAYING || _options.test_run) return;
  show()->input().release_all();
  _flow.set_paused(true);
}

// What the player may do follows from where the game is.
void Game::on_flow_changed() {
  if (!show()) return;
  const bool may_look = _flow.in_match() && !_flow.paused();
  show()->give_controls(may_look, may_look && _flow.now() == Flow::PLAYING && !_options.auto_play);
  show()->hud().set_shown(_flow.in_match());
  if (!_flow.paused()) return;
  show()->hud().open_chart(false);
  show()->fade();
}

}  // namespace kav
