// What the player's ship can fire and how it sails: each cannon and launcher with its reload, the side aimed at, the
// sails and the speed. A newcomer finds the keys on it until he has used them.
#pragma once

#include "game/hud/show/arrows.h"
#include "game/hud/show/discs.h"
#include "game/hud/show/hud_frame.h"
#include "game/hud/show/weapon_pip.h"
#include "game/ui_kits/show/kit_controls.h"

namespace kav {

// A slot of the ship as it is now.
WeaponPipShown cannon_shown(const ShipState& ship, Side side, std::size_t slot);
WeaponPipShown launcher_shown(const Match& match, const Ship& ship, std::size_t slot);

class WeaponBar : public engine::Listener {
 public:
  explicit WeaponBar(const HudBase& base);
  void listen(MatchEvents& events);
  void place();
  void frame(const HudFrame& frame);

 private:
  using Pips = std::array<WeaponPip*, 4>;
  struct Guns {
    SideArrow* arrow;
    engine::Panel* group;
    Pips pips;
  };
  void add_guns(Side side);
  Pips add_pips(engine::Control& group);
  Keycap& add_reminder(engine::Control& over);

  void on_looted(const Looted& news);
  void on_upgraded(const Upgrade& news);

  void show_cannons(const HudFrame& frame);
  void show_harpoons(const HudFrame& frame);
  void show_sails();
  void show_reminders(const HudFrame& frame);

  const HudBase _base;
  const Ship& _player;
  engine::Panel& _bar;
  engine::Row& _row;
  engine::ByKind<Side, Guns> _guns;
  Pips _harpoons;
  WeaponDisc *_cannon_disc, *_harpoon_disc;
  SailGauge* _gauge;
  engine::Label *_sails, *_speed;
  Keycap *_fire, *_harpoon, *_sail;  // reminders
  int _throttle = 0;
};

}  // namespace kav
