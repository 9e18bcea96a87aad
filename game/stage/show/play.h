// What one kind of play is to the game around it: from the loading of its first match until the player leaves.
#pragma once

#include "engine/clock.h"
#include "engine/show/renderer.h"
#include "game/match/played_match.h"
#include "game/menus/show/results_screen.h"
#include "game/stage/show/flow.h"
#include "game/stage/show/match_show.h"
#include "game/stage/show/match_sounds.h"

namespace kav {

// What the game runs on.
struct Machine {
  engine::Display& display;
  engine::Renderer& renderer;
  const engine::Clock& clock;
  DeviceInfo device;
  // While nobody watches, time is counted instead of measured, and only those frames are drawn that a picture or a
  // line of the log needs: the same options give the same pictures, as fast as the machine can.
  bool watched = true;
  engine::Mixer* mixer = nullptr;  // none: nothing is heard
};

// What the game lends to a play. It outlives every one.
struct Stage {
  const LaunchOptions& options;
  const Machine& machine;
  const MatchAssets& assets;
  const Quality& quality;
  engine::Actions& actions;
  engine::Ui& ui;
  FlowState& flow;
  Audio* audio;  // none: nothing is heard
};

class Play {
 public:
  virtual ~Play() = default;

  virtual PlayedMatch* match() = 0;  // none until one is built, and between two
  virtual MatchShow* show() = 0;     // none as long as there is no match, or no pictures of it

  virtual Mode mode() const = 0;
  struct Progress {
    double share = 0.0;
    std::string_view doing;
  };
  virtual Progress progress() const = 0;  // of loading
  virtual void begin() = 0;               // what is loaded, now
  virtual MatchResults results() = 0;     // once it has come to them

  // The parts of a frame, in real seconds. Both are called in a pause, too: what it stops is up to the play.
  virtual void run(double dt) = 0;         // loads, steps the match, and leads on from one flow to the next
  virtual void show_match(double dt) = 0;  // moves what is drawn
};

}  // namespace kav
