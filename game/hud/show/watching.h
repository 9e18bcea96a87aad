// After the player's ship is lost: how it ended, and whom he watches, with buttons and keys for others.
#pragma once

#include "game/hud/show/hud_frame.h"
#include "game/match/personal_card.h"

namespace kav {

struct OnlineStatus;

class PlacementCard {
 public:
  PlacementCard(const HudBase& base, engine::Control& parent);

  void show(const PersonalCard& card, bool compact);
  void set_visible(bool on) { _panel.set_visible(on); }

 private:
  const Kit& _kit;
  engine::Panel& _panel;
  engine::Label *_title, *_killer, *_stats;
};

class WatchBar {
 public:
  WatchBar(const HudBase& base, engine::Control& parent);
  void place();
  void show(const OnlineStatus& status, const KeyNames& keys);
  void set_visible(bool on) { _panel.set_visible(on); }

  engine::Button *previous, *killer, *next, *harbour;

 private:
  const HudBase _base;
  engine::Panel& _panel;
  engine::Label *_name, *_keys;
};

}  // namespace kav
