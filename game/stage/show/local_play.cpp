#include "game/stage/show/local_play.h"

#include "engine/log.h"

namespace kav {
namespace {

constexpr double LEAST_SPEED = 0.05, MOST_SPEED = 200.0;
constexpr double DEATH_RESULTS_S = 6.5, WIN_RESULTS_S = 3.5;

// The first pictures of a match take long, since all of it goes to the graphics card. Nothing moves until then.
constexpr int FRAMES_TO_WARM_UP = 8;

}  // namespace

LocalPlay::LocalPlay(const Stage& stage, Mode mode, std::uint64_t seed, Begin on_built) : _stage(stage) {
  const LaunchOptions& options = stage.options;
  const MatchSetup setup{
      .mode = mode,
      .seed = options.seed.value_or(seed),
      .ships = options.ships > 0 ? options.ships : stage.quality.ship_cap(mode, mode_row(mode).ships)};
  _stage.flow.set(Flow::LOADING);
  _loading.then([this, setup] { build(setup); })
      .wait_frames(FRAMES_TO_WARM_UP)
      .then([this, begin = std::move(on_built)] { begin(*this); });
}

void LocalPlay::build(const MatchSetup& setup) {
  const std::int64_t start = _stage.machine.clock.millis();
  _match = std::make_unique<PlayedMatch>(setup, _stage.assets.models);
  _show = std::make_unique<MatchShow>(_match->match, _match->orders, _stage.assets, _stage.quality.profile(),
                                      _stage.actions, _stage.machine.display, _stage.ui);
  _stage.machine.renderer.prepare(_show->scene());
  log_build(setup, true, static_cast<double>(_stage.machine.clock.millis() - start));
}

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
  _results.in -= dt;
  if (_results.in <= 0.0) show_results(_results.victory);
}

void LocalPlay::show_match(double dt) {
  if (_show && !_stage.flow.paused()) _show->frame(dt, _match->since_step());
}

// The match goes on without a player who lost.
void LocalPlay::see_end() {
  if (_stage.flow.now() != Flow::PLAYING) return;
  const Sim& sim = _match->match.sim;
  if (!sim.player()->afloat()) {
    _stage.flow.set(Flow::DEAD);
    if (!_stage.options.no_results) _results = {DEATH_RESULTS_S, false};
  } else if (sim.referee.winner() == sim.player()) {
    _stage.flow.set(Flow::WON);
    _results = {WIN_RESULTS_S, true};
  }
}

void LocalPlay::show_results(bool victory) {
  _results = {};
  _stage.flow.set(Flow::RESULTS);
  engine::log("[kav] RESULTS {}", text(_match->card(victory)));
}

}  // namespace kav
