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
  int slots = 0;  // for cannons, on each side
  // On touch the fire button may turn the ship (−1 to the left, 1 to the right), or the camera holds a target; then a
  // line one point wide has `point_px` of the crosshair's own pixels.
  int turn = 0;
  bool locked = false;
  double point_px = 1.0;

  const Cannons& cannons(Side of) const { return of == Side::PORT ? port : starboard; }
  bool all_loaded() const;  // on the side aimed at, which has some
  void settle();
  bool operator==(const CrosshairShown&) const = default;
};

class Crosshair final : public Drawn<CrosshairShown> {
 public:
  using Drawn::Drawn;

  bool frame(const CrosshairShown& now, double dt);  // show(), and lets the marks of hits fade
  void mark_hit() { _hit = 1.0; }                    // a shot of the player's has struck
  void mark_blow(double angle);                      // his ship was struck from there; 0 is up the screen

 private:
  struct Blow {
    double angle = 0.0, age = 0.0;
  };
  bool moves() const { return _hit > 0.0 || !_blows.empty() || _shown.turn != 0; }
  void draw(engine::Canvas& canvas) override;
  void draw_cannons(engine::Canvas& canvas, Side side) const;
  void draw_turn(engine::Canvas& canvas) const;
  void draw_blows(engine::Canvas& canvas) const;

  double _hit = 0.0;  // 1 to 0
  double _now = 0.0;
  engine::FixedList<Blow, 4> _blows;  // oldest first
};

// Brackets around the ship that the view follows. They close in when it does. An arrowhead beside them tells that the
// guns are loaded.
struct LockMarkShown {
  engine::Rect box;
  bool is_captor = false;      // whose harpoon holds the player
  double far = 0.0, px = 3.0;  // how far out they are, and how wide
  std::optional<Side> loaded;  // a broadside aimed at it, which a thumb on the fire button hides
  bool operator==(const LockMarkShown&) const = default;
};
class LockMark final : public Drawn<LockMarkShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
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
