// What stands around the point at which the player aims: the crosshair, whether his harpoon would catch the ship he
// means, and the way to where he should sail: out of the storm when it is time, else to what a lesson is about.
#pragma once

#include "game/hud/show/arrows.h"
#include "game/hud/show/crosshair.h"
#include "game/hud/show/hud_frame.h"
#include "game/ui_kits/show/kit_controls.h"

namespace kav {

class Sights : public engine::Listener {
 public:
  explicit Sights(const HudBase& base);
  void listen(MatchEvents& events);
  void place();
  void frame(HudFrame& frame);

 private:
  void on_hit(const Hit& hit);
  void on_collided(const Impact& impact);
  void mark_blow(const engine::Vec3& from);

  void show_crosshair(const HudFrame& frame);
  void show_harpoon(const HudFrame& frame);
  void show_way(const HudFrame& frame);
  const HudGoal* hidden_goal(const HudFrame& frame) const;
  void show_lock(const HudFrame& frame);

  const HudBase _base;
  const Ship& _player;
  SafeArrow& _way;
  LockMark& _lock;
  Crosshair& _crosshair;
  engine::Panel& _harpoon;
  Keycap* _key;
  engine::Label* _word;
  int _times_shown = 0;  // the word
  const Ship* _locked = nullptr;
  double _lock_age = 0.0;  // seconds
};

}  // namespace kav
