// Plays online by itself, as the command line asks: joins, sails as soon as it may, and goes back to the harbour after
// each match but the last.
#pragma once

#include "game/match/launch_options.h"
#include "game/online/online_flow.h"

namespace kav {

class OnlineAutomation {
 public:
  OnlineAutomation(const LaunchOptions& options, OnlineFlow& flow, const engine::Clock& clock);

  void frame();
  bool is_done() const { return _is_done; }  // all matches are played

 private:
  bool is_over() const;  // what he wants to see of this match

  const LaunchOptions& _options;
  OnlineFlow& _flow;
  const engine::Clock& _clock;
  OnlineState _state = OnlineState::TITLE;
  std::int64_t _since_ms = 0;  // in this state, in which DEAD and SPECTATE are one
  bool _has_joined = false;
  int _matches = 0;
  bool _is_done = false;
};

}  // namespace kav
