// Where the game is, and whether it is paused. Screens and controls follow from it alone.
#pragma once

#include <array>
#include <string_view>

#include "engine/signal.h"

namespace kav {

// Once play has begun, the match goes on through all that follow.
enum class Flow { BOOT, TITLE, MODE, LOADING, COUNTDOWN, PLAYING, DEAD, WON, RESULTS };
inline constexpr std::array<std::string_view, 9> FLOW_WORDS{"boot",    "title", "mode", "loading", "countdown",
                                                            "playing", "dead",  "won",  "results"};
constexpr std::string_view word(Flow f) { return FLOW_WORDS[static_cast<std::size_t>(f)]; }

class FlowState {
 public:
  Flow now() const { return _now; }
  bool paused() const { return _paused; }
  bool in_match() const { return _now >= Flow::PLAYING && _now < Flow::RESULTS; }
  bool match_runs() const { return _now >= Flow::PLAYING && !_paused; }

  void set(Flow flow);       // lifts the pause if there is none in it
  void set_paused(bool on);  // only in a match
  engine::Signal<> changed;  // either

 private:
  Flow _now = Flow::BOOT;
  bool _paused = false;
};

}  // namespace kav
