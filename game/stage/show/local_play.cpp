#include "game/stage/show/local_play.h"

#include "engine/log.h"
#include "game/account/account.h"

namespace kav {
namespace {

constexpr std::int64_t SEEDS = 1000000007;
constexpr double LEAST_SPEED = 0.05, MOST_SPEED = 200.0;
constexpr double DEATH_RESULTS_S = 6.5, WIN_RESULTS_S = 3.5;

// The first pictures of a match take long, since all of it goes to the graphics card. Nothing moves until then.
constexpr int FRAMES_TO_WARM_UP = 8;
constexpr double ANCHORS_UP_S = 0.4;  // so that it can be read

using LoadingWords = std::array<std::string_view, 3>;
constexpr LoadingWords TO_BATTLE{"Loading ships and crews…", "Charting the islands…", "Crewing the fleet…"};
constexpr LoadingWords TO_LESSON{"Loading your ship…", "Calming the practice sea…", "Your instructor is waiting…"};

}  // namespace

LocalPlay::LocalPlay(const Stage& stage, Mode mode, Begin on_built, std::optional<std::uint64_t> seed)
    : _stage(stage), _mode(mode), _on_built(std::move(on_built)) {
  _stage.flow.pause_stops_match = true;
  load(seed.value_or(any_seed()));
}

std::uint64_t LocalPlay::any_seed() const { return static_cast<std::uint64_t>(_stage.machine.clock.micros() % SEEDS); }

void LocalPlay::load(std::uint64_t seed) {
  on_cleared();
  _shown.reset();
  _match.reset();  // or there would be two at once
  const LaunchOptions& options = _stage.options;
  const bool is_lesson = _mode == Mode::TUTORIAL;  // each of its ships has a part
  const MatchSetup setup{
      .mode = _mode,
      .seed = options.seed.value_or(mode_row(_mode).seed.value_or(seed)),
      .ships = options.ships > 0 && !is_lesson ? options.ships : _stage.quality.ship_cap(_mode, mode_row(_mode).ships)};
  _stage.flow.set(Flow::LOADING);
  const auto reach = [this](double share, std::string_view doing) {
    return [this, share, doing] { _progress = {share, std::string(doing)}; };
  };
  const auto& [ships, islands, crews] = is_lesson ? TO_LESSON : TO_BATTLE;
  _loading.clear();
  if (options.state == "loading") return reach(0.45, islands)();  // it stays there
  // A frame for each word, since what follows it takes a while.
  _loading.then(reach(0.1, ships))
      .wait_frames(2)
      .then(reach(0.35, islands))
      .wait_frames(2)
      .then([this, setup] { build(setup); })
      .then(reach(0.8, crews))
      .wait_frames(FRAMES_TO_WARM_UP)
      .then(reach(1.0, "Anchors up!"))
      .wait(options.test_run ? 0.0 : ANCHORS_UP_S)
      .then([this] { _on_built(*this); });
}

void LocalPlay::build(const MatchSetup& setup) {
  const std::int64_t start = _stage.machine.clock.micros();
  _match = std::make_unique<LocalMatch>(setup, _stage.assets.get()->models);
  Sim& sim = _match->match.sim;
  if (!sim.mode_cfg().tutorial) sim.player()->state.looks = look_bytes(_stage.machine.account.state().me.looks);
  _shown = std::make_unique<ShownMatch>(_stage, *_match);
  _shown->show.hud().watching().left.connect([this] { _ending.in = 0.0; });
  on_built();
  log_build(setup, true, _stage.machine.clock.ms_since(start));
}

void LocalPlay::count_down() { _stage.flow.set(Flow::COUNTDOWN); }

void LocalPlay::begin() {
  Match& match = _match->match;
  if (!match.sim.mode_cfg().tutorial) match.storm.start();
  if (_stage.options.auto_play) match.sim.seats.set_controller(*match.sim.player(), Controller::BOT);
  _stage.flow.set(Flow::PLAYING);
}

void LocalPlay::run(double dt) {
  _loading.frame(dt);
  if (_stage.flow.match_runs()) {
    _match->run(dt * engine::clamp(_stage.options.speed, LEAST_SPEED, MOST_SPEED));
    see_end();
  }
  _ending.in -= dt;
  if (_ending.in <= 0.0) show_results(_ending.victory);
}

// The match goes on without a player who lost.
void LocalPlay::see_end() {
  if (_stage.flow.now() != Flow::PLAYING) return;
  const Sim& sim = _match->match.sim;
  if (!sim.player()->afloat()) {
    _stage.flow.set(Flow::DEAD);
    if (!_stage.options.no_results) _ending = {DEATH_RESULTS_S, false};
  } else if (sim.referee.winner() == sim.player()) {
    _stage.flow.set(Flow::WON);
    _ending = {WIN_RESULTS_S, true};
  }
}

void LocalPlay::show_results(bool victory) {
  _ending = {engine::INF, victory};
  engine::log("[kav] RESULTS {}", text(_match->card(victory)));
  _stage.flow.set(Flow::RESULTS);
}

void LocalPlay::play_again() {
  _ending = {};
  load(any_seed());
}

MatchResults LocalPlay::results() {
  const Match& match = _match->match;
  return {_match->card(_ending.victory), results_table(match), match.sim.player()->id()};
}

}  // namespace kav
