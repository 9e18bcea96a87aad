// The reticle: which broadside is aimed, how far each cannon is loaded, whether a shot would do, and where the last
// blows came from. And the small marks over ships that have no nameplate.
#pragma once

#include "engine/fixed_list.h"
#include "game/hud/show/drawn.h"
#include "game/rules/words.h"

namespace kav {

struct CrosshairShown {
  enum class State { READY, ON_TARGET, REFUSED };
  struct Cannon {
    double ready = 1.0;  // 0 to 1
    int level = 1;
    bool operator==(const Cannon&) const = default;
  };
  using Cannons = engine::FixedList<Cannon, 4>;

  Side side = Side::PORT;  // aimed at
  State state = State::READY;
  Cannons port, starboard;
  int slots = 0;  // for cannons on each side
  // Touch: the fire button turns the ship to the left (−1) or right, or the camera holds a target.
  int turn = 0;
  bool locked = false;
  double point_px = 1.0;  // of the crosshair's own pixels, for lines one point wide

  const Cannons& aimed() const { return side == Side::PORT ? port : starboard; }
  bool all_loaded() const;  // on the side aimed at, which has cannons
  void settle();
  bool operator==(const CrosshairShown&) const = default;
};

class Crosshair final : public Drawn<CrosshairShown> {
 public:
  using Drawn::Drawn;

  void frame(const CrosshairShown& now, double dt);  // show(), and lets marks of hits fade
  void mark_hit();                                   // a shot of the player's has struck
  void mark_blow(double angle);                      // his ship was struck, from there

 private:
  struct Blow {
    double angle = 0.0, age = 0.0;
  };
  void draw(engine::Canvas& canvas) override;
  void draw_reticle(engine::Canvas& canvas, const engine::Color& color) const;
  void draw_cannons(engine::Canvas& canvas, Side side) const;
  void draw_turn(engine::Canvas& canvas) const;
  void draw_chevron(engine::Canvas& canvas) const;
  void draw_blows(engine::Canvas& canvas) const;

  double _hit = 0.0;  // 1 to 0
  double _now = 0.0;
  engine::FixedList<Blow, 4> _blows;
};

struct MarkersShown {
  engine::FixedList<engine::Vec2, 8> points;
  bool operator==(const MarkersShown&) const = default;
};
class Markers final : public Drawn<MarkersShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
};

}  // namespace kav
