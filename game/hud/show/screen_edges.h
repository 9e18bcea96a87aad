// The edges of the screen take on colours that are felt before anything is read: in the storm, after a blow, and while
// a harpoon holds the player's ship.
#pragma once

#include "game/hud/show/hud_frame.h"

namespace kav {

class ScreenEdges : public engine::Listener {
 public:
  explicit ScreenEdges(const HudBase& base);
  void listen(MatchEvents& events);
  void frame(const HudFrame& frame);

 private:
  void on_hit(const Hit& hit);
  void on_collided(const Impact& impact);
  void on_shield_broke(Ship& ship);
  // The colour of a blow. Under fire it stays: red that flashes more than three times a second can cause seizures.
  struct Stain {
    double strength = 0.0, age = 0.0;  // since the last blow
    void strike(double by_now);
    void frame(double dt, double fades_per_s);
  };
  void pull(const HudFrame& frame);
  void point_to(const engine::Vec2& place);

  const HudBase _base;
  const Ship& _player;
  const engine::MaterialRef _material;
  engine::Control& _edges;
  Stain _hull, _shield;
  double _storm = 0.0, _pull = 0.0;  // how strongly each is seen
};

}  // namespace kav
