#include "game/stage/show/game.h"

#include <thread>

#include "engine/log.h"
#include "game/match/forced_boarding.h"

namespace kav {
namespace {

constexpr std::uint64_t JUMP_SEED = 7, SEEDS = 1000000007;
constexpr double LEAST_SPEED = 0.05, MOST_SPEED = 200.0;
constexpr double FAST_FORWARD_MS = 140.0;  // in a frame, so that the window still answers
constexpr double UNWATCHED_FRAME_S = 1.0 / 30.0;

// The first pictures of a match take long, since all of it goes to the graphics card. Nothing moves until then.
constexpr int FRAMES_TO_WARM_UP = 8;

constexpr double DEATH_RESULTS_S = 6.5, WIN_RESULTS_S = 3.5;
constexpr double JUMP_PLACE = 0.4;  // of the player in a jump to the results: a share of all ships

bool logs_performance(const LaunchOptions& options) {
  return options.log || options.auto_play || !options.shots.empty() || options.state || options.ff > 0.0;
}

}  // namespace

Game::Game(const LaunchOptions& options, const MatchAssets& assets, const Machine& machine)
    : _options(options),
      _machine(machine),
      _assets(assets),
      _quality(machine.device, options),
      _fast_until(options.ff),
      _shots(options) {
  engine::log("[kav] boot: quality {} on {} auto={} speed={:.1f}", word(_quality.tier()), machine.device.gpu,
              options.auto_play, options.speed);
  start();
}

int Game::run() {
  std::int64_t last = _machine.clock.micros();
  while (!_exit_code) {
    const std::int64_t now = _machine.clock.micros();
    frame(_machine.watched ? static_cast<double>(now - last) / 1e6 : UNWATCHED_FRAME_S);
    last = now;
    const int most = _machine.watched ? _quality.profile().max_fps : 0;
    if (most > 0) std::this_thread::sleep_for(std::chrono::duration<double>(1.0 / most - ms_since(now) / 1000.0));
  }
  return *_exit_code;
}

void Game::frame(double dt) {
  _real_s += dt;
  handle_events();
  _loading.frame(dt);
  if (is_match_running()) step_match(dt);
  if (_real_s >= _results.at) show_results(_results.victory);
  if (_show && !_paused) show_match(dt);
  draw();
  if (_options.quit_after > 0.0 && _real_s >= _options.quit_after) quit();
}

void Game::quit(int code) {
  if (_exit_code) return;
  engine::log("[kav] quit (code {})", code);
  _loading.clear();  // or the last frame might still build a match
  _exit_code = code;
}

void Game::set_quality(std::string_view setting) {
  _quality.set_setting(setting);
  if (_show) _show->apply_quality(_quality.profile());
}

// --- the parts of a frame ---------------------------------------------------------------------------------

void Game::handle_events() {
  _actions.next_frame();
  for (const engine::InputEvent& event : _machine.display.poll()) {
    _actions.handle(event);  // first, so that all others can ask what it meant
    handle(event);
  }
}

void Game::handle(const engine::InputEvent& event) {
  using Kind = engine::InputEvent::Kind;
  if (event.kind == Kind::CLOSE) return quit();
  if (!_show) return;
  if (event.kind == Kind::FOCUS_LOST) return on_focus_lost();
  _show->input().handle(event);
  if (_actions[Action::PAUSE].pressed_by_event()) return set_paused(!_paused);
  // Firing does for the buttons of pages that don't exist yet.
  if (_actions[Action::FIRE].pressed_by_event() && _paused) return set_paused(false);
  if (_actions[Action::FIRE].pressed_by_event() && _flow == Flow::RESULTS) return play_again();
  _show->camera().handle(event);
}

bool Game::is_match_running() const { return _show && !_paused && _flow >= Flow::PLAYING; }

void Game::step_match(double dt) {
  const std::int64_t start = _machine.clock.micros();
  const int steps_before = match().steps_run;
  if (_fast_until > 0.0) {
    fast_forward();
  } else {
    const double speed = engine::clamp(_options.speed, LEAST_SPEED, MOST_SPEED);
    for (int due = _steps.advance(dt * speed); due > 0; --due) match().step();
  }
  _perf.add_steps(match().steps_run - steps_before, ms_since(start));
}

void Game::fast_forward() {
  const std::int64_t start = _machine.clock.micros();
  const Sim& sim = match().sim;
  const auto is_behind = [&] { return sim.match_time() < _fast_until && !sim.match_over(); };
  const double most_ms = _machine.watched ? FAST_FORWARD_MS : engine::INF;
  while (is_behind() && ms_since(start) < most_ms) match().step();
  if (is_behind()) return;
  engine::log("[kav] fast-forward reached t {:.0f} s ({} alive)", sim.match_time(), sim.alive_count());
  _fast_until = 0.0;
}

void Game::show_match(double dt) {
  const std::int64_t start = _machine.clock.micros();
  _show->frame(dt, _steps.since_step());
  _perf.add_frame(dt, ms_since(start));
}

void Game::draw() {
  const bool shot_due = _shots.due(_real_s), line_due = _perf.due() && logs_performance(_options);
  if (!_show || !(_machine.watched || shot_due || line_due)) return;
  _machine.renderer.draw(_show->scene());
  _perf.add_drawing(_machine.renderer.figures());
  if (shot_due) take_shot();
  if (line_due) log_performance();
  _machine.display.present();
}

void Game::take_shot() {
  const Sim& sim = match().sim;
  _shots.take(_machine.renderer.picture(), _real_s, word(_flow),
              fmt::format("t {:.0f} s, alive {}", sim.match_time(), sim.alive_count()));
  _perf.skip_slow_frames();
}

void Game::log_performance() {
  engine::log("[kav] perf t {:.0f}s flow {} {} | {}", match().sim.match_time(), word(_flow), _perf.take_line(),
              MatchLog::standing(match()));
}

// --- from match to match ----------------------------------------------------------------------------------

void Game::start() {
  const std::string state = _options.state.value_or("");
  const Mode mode = _options.mode.value_or(Mode::QUICK);
  if (state == "playing") return load_match(mode, JUMP_SEED, [this] { begin_play(); });
  if (state == "results") return load_match(mode, JUMP_SEED, [this] { begin_results(); });
  if (state == "boarding") {
    return load_match(_options.mode.value_or(Mode::PRACTICE), JUMP_SEED, [this] { begin_boarding(); });
  }
  load_match(mode, any_seed(), [this] { begin_play(); });
}

void Game::play_again() {
  load_match(match().setup.mode, any_seed(), [this] { begin_play(); });
}

std::uint64_t Game::any_seed() const { return static_cast<std::uint64_t>(_machine.clock.micros()) % SEEDS; }

void Game::load_match(Mode mode, std::uint64_t seed, std::function<void()> begin) {
  close_match();
  set_flow(Flow::LOADING);
  const MatchSetup setup{.mode = mode,
                         .seed = _options.seed.value_or(seed),
                         .ships = _options.ships > 0 ? _options.ships : _quality.ship_cap(mode, mode_row(mode).ships)};
  _loading.clear();
  _loading.then([this, setup] { build_match(setup); }).wait_frames(FRAMES_TO_WARM_UP).then(std::move(begin));
}

void Game::close_match() {
  _match_log.reset();
  _show.reset();
  _paused = false;
  _steps = {};
  _end_time.reset();
  _results = {};
}

void Game::build_match(const MatchSetup& setup) {
  const std::int64_t start = _machine.clock.micros();
  _show = std::make_unique<MatchShow>(setup, _assets, _quality.profile(), _actions, _machine.display);
  _match_log.emplace(match());
  match().sim.eliminated.connect<&Game::on_eliminated>(*this);
  match().sim.match_won.connect<&Game::on_won>(*this);
  _machine.renderer.prepare(_show->scene());
  log_build(setup, true, ms_since(start));
}

void Game::begin_play() {
  match().storm.start();
  if (_options.auto_play) match().sim.set_controller(match().sim.player()->id(), Controller::BOT);
  set_flow(Flow::PLAYING);
}

void Game::begin_boarding() {
  begin_play();
  force_boarding(match());
}

void Game::begin_results() {
  begin_play();
  match().step();
  match().sim.player()->state.place = std::max(2, static_cast<int>(JUMP_PLACE * match().setup.ships));
  show_results(false);
}

void Game::on_eliminated(const Sim::Elimination& news) {
  if (&news.victim != match().sim.player() || _flow != Flow::PLAYING) return;
  set_flow(Flow::DEAD);
  if (!_options.no_results) _results = {_real_s + DEATH_RESULTS_S, false};
}

void Game::on_won(Ship& winner) {
  _end_time = match().sim.match_time();
  if (&winner != match().sim.player() || _flow != Flow::PLAYING) return;
  set_flow(Flow::WON);
  _results = {_real_s + WIN_RESULTS_S, true};
}

void Game::show_results(bool victory) {
  set_paused(false);  // or the match behind the results would stand still for ever
  _results = {};
  set_flow(Flow::RESULTS);
  engine::log("[kav] RESULTS {}", text(personal_card(match(), victory, _end_time)));
}

// --- flow and pause ---------------------------------------------------------------------------------------

void Game::set_flow(Flow flow) {
  if (flow == _flow) return;
  _flow = flow;
  engine::log("[kav] flow -> {}", word(flow));
  give_controls();
}

void Game::set_paused(bool on) {
  const bool may_pause = _flow == Flow::PLAYING || _flow == Flow::DEAD || _flow == Flow::WON;
  if (on == _paused || (on && !may_pause)) return;
  _paused = on;
  if (on) _show->fade();
  engine::log("[kav] {}", on ? "paused: Escape or a click goes on" : "goes on");
  give_controls();
}

void Game::on_focus_lost() {
  if (_flow != Flow::PLAYING || _options.test_run) return;
  _show->input().release_all();
  set_paused(true);
}

// What the player may do follows from where the game is.
void Game::give_controls() {
  if (!_show) return;
  const bool may_look = is_match_running() && _flow != Flow::RESULTS;
  const bool may_sail = may_look && _flow == Flow::PLAYING && !_options.auto_play;
  _show->camera().controls_enabled = may_look;
  _show->input().enabled = may_sail;
  _show->input().capture_mouse(may_sail);
}

double Game::ms_since(std::int64_t start) const {
  return static_cast<double>(_machine.clock.micros() - start) / 1000.0;
}

}  // namespace kav
