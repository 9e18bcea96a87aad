// What only an online match or a harbour has to tell: who waits and when it sails, how good the link is, how the
// player's own ship was lost, and whom he watches now. All of it stands in the OnlineStatus; what he presses goes to
// the OnlineFlow.
#pragma once

#include "game/hud/show/harbour_strip.h"
#include "game/hud/show/link_signs.h"
#include "game/hud/show/watching.h"

namespace kav {

class OnlineFlow;
enum class OnlineState;

class OnlineOverlay final : public engine::Listener {
 public:
  OnlineOverlay(const HudBase& base, const OnlineStatus& status, OnlineFlow& online);

  void place();
  void frame(HudFrame& frame);
  bool handle(const engine::InputEvent& event);  // whether it was one of its keys

 private:
  void show(const HudFrame& frame);

  const HudBase _base;
  const OnlineStatus& _status;
  OnlineFlow& _online;
  engine::Control& _layer;
  engine::Column& _top;
  HarbourStrip _harbour;
  PlacementCard _card;
  LinkWarning _warning;
  PingBadge _ping;
  WatchBar _watch;
  std::optional<OnlineState> _state;  // as it was shown last
};

}  // namespace kav
