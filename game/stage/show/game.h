// The program that a player starts. It leads from one match to the next, and Game::frame() is all that happens in a
// frame, in its order.
//
// Three clocks run here. Real time always goes on. View time moves what is drawn, and stands while the game is
// paused. The match has a time of its own, in whole steps.
#pragma once

#include "engine/clock.h"
#include "engine/sequence.h"
#include "engine/show/renderer.h"
#include "game/match/match_log.h"
#include "game/match/personal_card.h"
#include "game/match/step_clock.h"
#include "game/stage/show/match_show.h"
#include "game/stage/show/perf_log.h"
#include "game/stage/show/screenshots.h"

namespace kav {

// Where the game is. Once play has begun, the match goes on through all that follow.
enum class Flow { BOOT, LOADING, PLAYING, DEAD, WON, RESULTS };
inline constexpr std::array<std::string_view, 6> FLOW_WORDS{"boot", "loading", "playing", "dead", "won", "results"};
constexpr std::string_view word(Flow f) { return FLOW_WORDS[static_cast<std::size_t>(f)]; }

// What the game runs on.
struct Machine {
  engine::Display& display;
  engine::Renderer& renderer;
  const engine::Clock& clock;
  DeviceInfo device;
  // While nobody watches, time is counted instead of measured, and only those frames are drawn that a picture or a
  // line of the log needs: the same options give the same pictures, as fast as the machine can.
  bool watched = true;
};

class Game final : public engine::Listener {
 public:
  Game(const LaunchOptions& options, const MatchAssets& assets, const Machine& machine);

  int run();              // frame after frame, until the game ends. Returns the program's exit code
  void frame(double dt);  // real seconds
  void quit(int code = 0);

  void set_quality(std::string_view setting);  // as Quality::set_setting, and at once

  Flow flow() const { return _flow; }
  bool paused() const { return _paused; }
  MatchShow* show() const { return _show.get(); }  // none before a match is built
  std::optional<int> exit_code() const { return _exit_code; }

 private:
  // --- the parts of a frame
  void handle_events();
  void handle(const engine::InputEvent& event);
  bool is_match_running() const;
  void step_match(double dt);
  void fast_forward();
  void show_match(double dt);
  void draw();
  void take_shot();
  void log_performance();

  // --- from match to match
  void start();
  void play_again();
  std::uint64_t any_seed() const;
  void load_match(Mode mode, std::uint64_t seed, std::function<void()> begin);
  void close_match();
  void build_match(const MatchSetup& setup);
  void begin_play();
  void begin_boarding();
  void begin_results();
  void on_eliminated(const Sim::Elimination& news);
  void on_won(Ship& winner);
  void show_results(bool victory);

  // --- flow and pause
  void set_flow(Flow flow);
  void set_paused(bool on);
  void on_focus_lost();
  void give_controls();

  Match& match() const { return _show->match(); }
  double ms_since(std::int64_t start) const;

  const LaunchOptions _options;
  const Machine _machine;
  const MatchAssets& _assets;
  Quality _quality;
  engine::Actions _actions = default_actions();

  Flow _flow = Flow::BOOT;
  bool _paused = false;
  std::optional<int> _exit_code;
  double _real_s = 0.0;
  engine::Sequence _loading;  // in real time

  std::unique_ptr<MatchShow> _show;
  std::optional<MatchLog> _match_log;
  StepClock _steps;
  double _fast_until;               // match time; none at 0 or below
  std::optional<double> _end_time;  // match time at which somebody won
  struct {
    double at = engine::INF;  // real time
    bool victory = false;
  } _results;

  Screenshots _shots;
  PerfLog _perf;
};

}  // namespace kav
