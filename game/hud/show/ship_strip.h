// How the player's ship stands: its level, shield, hull and gear. What a blow has taken stays to be seen for a moment,
// and so does what a supply in use will give.
#pragma once

#include "game/hud/show/bars.h"
#include "game/hud/show/discs.h"
#include "game/hud/show/hud_controls.h"
#include "game/hud/show/hud_frame.h"
#include "game/hud/show/loadout.h"

namespace kav {

// The share of a bar that still counts as just lost.
class BarGhost {
 public:
  explicit BarGhost(double per_second) : _per_second(per_second) {}
  double frame(double frac, double dt);

 private:
  const double _per_second;  // by which it shrinks, after a while
  double _frac = 0.0, _ghost = 0.0;
  double _since = 0.0;  // the last loss, in seconds
};

class ShipStrip : public engine::Listener {
 public:
  explicit ShipStrip(const HudBase& base);
  void listen(MatchEvents& events);
  void place();
  void frame(HudFrame& frame);
  engine::Signal<> tapped;  // by touch

 private:
  void on_looted(const Looted& news);
  void on_collided(const Impact& impact);
  void on_shield_broke(Ship& ship);
  void on_upgraded(const Upgrade& news);

  void show_bars(const HudFrame& frame);
  void show_rim(const HudFrame& frame);
  void show_words(const ShipState& ship);

  const HudBase _base;
  const Ship& _player;
  engine::Control& _strip;
  TapArea* _tap_area;
  engine::Control* _rim;
  Medallion* _medallion;
  ShieldBar* _shield;
  HullBar* _hull;
  engine::Control* _shield_sign;
  engine::Label *_shield_words, *_hull_words;
  GearRow* _gear;
  WeaponRow* _weapons;  // by touch, where no bar shows them

  BarGhost _hull_ghost, _shield_ghost;
  double _since_collision = engine::INF, _since_break = engine::INF;  // seconds
  int _level = 0;
};

}  // namespace kav
