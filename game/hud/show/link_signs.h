// How good the link to the server is: a dot with its ping, and a warning while it fails.
#pragma once

#include "game/hud/show/hud_frame.h"

namespace kav {

struct OnlineStatus;

engine::Color link_color(const OnlineStatus& status);  // green, yellow or red

class PingBadge {
 public:
  PingBadge(const HudBase& base, engine::Control& parent);
  void place();
  void show(const OnlineStatus& status);
  const engine::Control& panel() const { return _panel; }

 private:
  const HudBase _base;
  engine::Panel& _panel;
  engine::Control* _dot;
  engine::Label* _ping;
};

class LinkWarning {
 public:
  LinkWarning(const HudBase& base, engine::Control& parent);
  void show(const OnlineStatus& status);  // if there is something to warn of

 private:
  const Kit& _kit;
  engine::Panel& _panel;
  engine::Label& _words;
};

}  // namespace kav
