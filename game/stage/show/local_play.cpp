#include "game/stage/show/local_play.h"

#include "engine/log.h"

namespace kav {
namespace {

constexpr double LEAST_SPEED = 0.05, MOST_SPEED = 200.0;
constexpr double DEATH_RESULTS_S = 6.5, WIN_RESULTS_S = 3.5;

// The first pictures of a match take long, since all of it goes to the graphics card. Nothing moves until then.
constexpr int FRAMES_TO_WARM_UP = 8;

}  // namespace

LocalPlay::LocalPlay(const Stage& stage, Mode mode, std::uint64_t seed, Begin on_built) : _stage(stage), _mode(mode) {
  const LaunchOptions& options = stage.options;
  const MatchSetup setup{
      .mode = mode,
      .seed = options.seed.value_or(seed),
      .ships = options.ships > 0 ? options.ships : stage.quality.ship_cap(mode, mode_row(mode).ships)};
  _stage.flow.set(Flow::LOADING);
  const auto reach = [this](double share, std::string_view doing) {
    return [this, share, doing] { _progress = {share, doing}; };
  };
  // A frame for each word, since what follows it takes a while.
  _loading.then(reach(0.1, "Loading ships and crews…"))
      .wait_frames(2)
      .then(reach(0.35, "Charting the islands…"))
      .wait_frames(2)
      .then([this, setup] { build(setup); })
      .then(reach(0.8, "Crewing the fleet…"))
      .wait_frames(FRAMES_TO_WARM_UP)
      .then(reach(1.0, "Anchors up!"))
      .wait_frames(1)
      .then([this, begin = std::move(on_built)] { begin(*this); });
}

void LocalPlay::build(const MatchSetup& setup) {
  const std::int64_t start = _stage.machine.clock.millis();
  _match = std::make_unique<PlayedMatch>(setup, _stage.assets.models);
  _show = std::make_unique<MatchShow>(_match->match, _match->orders, _stage.assets, _stage.quality.profile(),
                                      _stage.actions, _stage.machine.display, _stage.ui, hints_path(_stage.options));
  if (_stage.audio) {
    _sounds = std::make_unique<MatchSounds>(*_stage.audio, _match->match);
    _show->lightning().connect<&MatchSounds::on_lightning>(*_sounds);
  }
  _stage.machine.renderer.prepare(_show->scene());
  log_build(setup, true, static_cast<double>(_stage.machine.clock.millis() - start));
}

void LocalPlay::count_down() { _stage.flow.set(Flow::COUNTDOWN); }

void LocalPlay::begin() {
  Match& match = _match->match;
  match.storm.start();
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

void LocalPlay::show_match(double dt) {
  if (!_show || _stage.flow.paused()) return;
  _show->frame(dt, _match->since_step());
  if (_sounds) _sounds->frame(_stage.quality.profile().ship_loops);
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

MatchResults LocalPlay::results() {
  const Match& match = _match->match;
  return {_match->card(_ending.victory), results_table(match), match.sim.player()->id()};
}

}  // namespace kav
