// Where the game is, and whether it is paused. Screens and controls follow from it alone.
#pragma once

#include "engine/signal.h"
#include "game/rules/words.h"

namespace kav {

// From the harbour on a match is seen, and its time passes. JOINING and FAILED lie on the way to a server.
enum class Flow { BOOT, TITLE, MODE, JOINING, FAILED, LOADING, COUNTDOWN, HARBOUR, PLAYING, DEAD, WON, RESULTS };
inline constexpr engine::Words<Flow> FLOW_WORDS{"boot",      "title",   "mode",    "joining", "failed", "loading",
                                                "countdown", "harbour", "playing", "dead",    "won",    "results"};
constexpr std::string_view word(Flow f) { return FLOW_WORDS[f]; }

class FlowState {
 public:
  Flow now() const { return _now; }
  bool paused() const { return _paused; }
  bool in_match() const { return _now >= Flow::HARBOUR && _now < Flow::RESULTS; }
  bool at_the_helm() const { return in_match() && _now != Flow::DEAD; }
  bool match_stands() const { return _paused && pause_stops_match; }
  bool match_runs() const { return _now >= Flow::HARBOUR && !match_stands(); }

  void set(Flow flow);       // lifts the pause if there is none in it, and lets nobody miss his victory
  void set_paused(bool on);  // only in a match
  engine::Signal<> changed;  // either, or there is more to know of it

  bool pause_stops_match = true;  // as the play decides: a server doesn't wait for one captain

 private:
  Flow _now = Flow::BOOT;
  bool _paused = false;
};

}  // namespace kav
