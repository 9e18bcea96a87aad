// What a run does by itself when its options ask for it: jumps into a match, runs ahead in it, takes pictures, tells
// how fast the game is, and quits.
#pragma once

#include "game/online/online_automation.h"
#include "game/stage/show/local_play.h"
#include "game/stage/show/menu_tour.h"
#include "game/stage/show/perf_log.h"
#include "game/stage/show/screenshots.h"

namespace kav {

class Automation {
 public:
  Automation(const LaunchOptions& options, const Machine& machine);

  // What the run starts with; none: it starts as a player's does.
  std::unique_ptr<Play> jump(const Stage& stage);
  void tour(GameMenus& menus);  // with a picture of each place

  // --- the parts of a frame, in real time -------------------------------------------------------------------
  void frame(double dt);
  bool run_ahead(Match& match);  // true: nothing else is to happen in this frame
  void measure(double dt, const Match& match, double run_ms, double show_ms);
  bool needs_picture() const;
  void after_drawing(const Match* match, Flow flow);  // and before the picture is shown
  bool is_done(Play* play) const;
  int exit_code() const;  // of a run that is done

 private:
  bool shot_due() const;
  void take_shot(const Match* match, Flow flow);

  const LaunchOptions& _options;
  const Machine& _machine;
  const bool _logs;
  std::optional<OnlineAutomation> _online;
  std::optional<MenuTour> _tour;
  OnlineState _online_state = OnlineState::TITLE;
  double _real_s = 0.0;
  double _ahead_until;    // match time; none at 0 or below
  double _ahead_s = 0.0;  // spent on it
  int _steps_measured = 0;
  Screenshots _shots;
  PerfLog _perf;
};

}  // namespace kav
