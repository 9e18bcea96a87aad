// What stands ready for whatever is played.
#pragma once

#include <future>

#include "engine/clock.h"
#include "engine/platform.h"
#include "engine/show/renderer.h"
#include "game/presentation/show/kav_audio.h"
#include "game/stage/show/flow.h"
#include "game/stage/show/match_show.h"

namespace kav {

class Account;
class Buzzer;
class OnlineFlow;

// What the game runs on.
struct Machine {
  engine::Display& display;
  engine::Renderer& renderer;
  const engine::Clock& clock;
  OnlineFlow& online;
  Account& account;
  engine::Platform& platform;
  DeviceInfo device;
  // While nobody watches, time is counted instead of measured, and only those frames are drawn that a picture or a
  // line of the log needs: the same options give the same pictures, as fast as the machine can.
  bool watched = true;
  engine::Mixer* mixer = nullptr;  // none: nothing is heard
};

// Made while the title comes already: whoever needs them soon after the start waits in get().
using MatchAssetsToCome = std::shared_future<std::unique_ptr<const MatchAssets>>;

// What the game lends to a play. It outlives every one.
struct Stage {
  const LaunchOptions& options;
  const Machine& machine;
  const MatchAssetsToCome assets;
  const Quality& quality;
  engine::Actions& actions;
  engine::Ui& ui;
  FlowState& flow;
  Audio* audio;  // none: nothing is heard
  Buzzer& buzzer;
};

}  // namespace kav
