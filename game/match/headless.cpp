#include "game/match/headless.h"

#include "engine/log.h"
#include "game/match/local_match.h"

namespace kav {

namespace {

constexpr std::uint64_t DEFAULT_SEED = 7;
constexpr double LOG_EVERY_S = 60.0;  // of match time

}  // namespace

int run_headless(const LaunchOptions& options, const Models& models, const engine::Clock& clock) {
  const Mode mode = options.mode.value_or(Mode::QUICK);
  const MatchSetup setup{.mode = mode,
                         .seed = options.seed.value_or(mode_row(mode).seed.value_or(DEFAULT_SEED)),
                         .ships = options.ships > 0 ? options.ships : mode_row(mode).ships};
  const std::int64_t start = clock.micros();
  const auto seconds_run = [&] { return static_cast<double>(clock.micros() - start) / 1e6; };
  LocalMatch played(setup, models);
  Match& match = played.match;
  log_build(setup, false, seconds_run() * 1000.0);

  match.sim.seats.set_controller(*match.sim.player(), Controller::BOT);
  match.storm.start();
  double next_log = LOG_EVERY_S;
  while (!played.is_done(options.ff)) {
    if (options.quit_after > 0.0 && seconds_run() >= options.quit_after) break;
    match.step();
    if (options.log && match.sim.match_time() >= next_log) {
      engine::log("[kav] t {:.0f} s | {}", next_log, MatchLog::standing(match));
      next_log += LOG_EVERY_S;
    }
  }
  log_results(match);
  return 0;
}

}  // namespace kav
