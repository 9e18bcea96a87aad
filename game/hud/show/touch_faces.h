// The touch controls as the player sees them: what each does, and whether it would do it now.
//
// They lie in front of the HUD. Each draws one record of values and is drawn anew only when that changes, so a calm sea
// costs nothing. Lengths of a record are pixels of the canvas, but for those named otherwise.
#pragma once

#include "game/controls/show/kav_touch.h"
#include "game/hud/show/weapon_bar.h"

namespace kav {

using WeaponsShown = engine::FixedList<WeaponPipShown, 4>;  // empty slots included

struct ButtonPlace {
  engine::Vec2 center{0.0f};
  double radius_pt = 0.0, point = 1.0;
  double size = 1.0;     // of the player's buttons
  double opacity = 1.0;  // of all but its words
  bool operator==(const ButtonPlace&) const = default;
};

// A better weapon has been mounted.
struct UpgradeShown {
  ButtonPlace place;
  int level = 1;
  double k = 0.0;  // 0 to 1, while it is told
  void settle() { k = settled(k, 0.01); }
  bool operator==(const UpgradeShown&) const = default;
};

struct PauseFaceShown {
  ButtonPlace place;
  bool operator==(const PauseFaceShown&) const = default;
};

struct FireFaceShown {
  enum class Says { FIRE, TURN, RELOADING, NO_GUNS };

  ButtonPlace place;
  Says says = Says::FIRE;
  double heat = 0.0;  // 1: a ship is in range
  Side side = Side::PORT;
  int turn = 0;         // that would bring the guns to bear: −1 to port, 1 to starboard
  double wait_s = 0.0;  // until the next gun is loaded
  int ship_level = 1;
  engine::ByKind<Side, WeaponsShown> guns;
  bool refused = false;
  void settle();
  bool operator==(const FireFaceShown&) const = default;
};

struct HarpoonFaceShown {
  ButtonPlace place;
  bool catches = false;  // a ship that he may well board, if it were shot now
  double beat = 0.0;     // 0 to 1 each second, while it does
  bool pressed = false, refused = false;
  WeaponsShown launchers;
  void settle();
  bool operator==(const HarpoonFaceShown&) const = default;
};

struct SpyFaceShown {
  ButtonPlace place;
  int level = 1;
  bool raised = false;
  bool operator==(const SpyFaceShown&) const = default;
};

struct LockFaceShown {
  ButtonPlace place;
  bool locked = false;
  bool operator==(const LockFaceShown&) const = default;
};

struct CutFaceShown {
  ButtonPlace place;
  bool cutting = false, while_held = false;
  double done = 0.0, beat = 0.0;  // 0 to 1
  void settle();
  bool operator==(const CutFaceShown&) const = default;
};

struct SupplyFaceShown {
  ButtonPlace place;
  SupplyAction action = SupplyAction::SHIELD;
  std::optional<Supply> kind;
  int count = 0;
  std::optional<double> used;  // how much of it, while it is in use
  bool barred = false, refused = false;
  void settle();
  bool operator==(const SupplyFaceShown&) const = default;
};

struct LeverFaceShown {
  double x = 0.0, point = 1.0, size = 1.0, opacity = 1.0;
  std::array<float, 5> notches{};
  int stage = 0;  // as Ship::throttle
  double handle_y = 0.0;
  enum class Words { NONE, NEAR, ALL };
  Words words = Words::ALL;  // of notches: none, those beside its own, or each
  bool lefty = false;
  int knots = 0;
  bool capped = false;  // a crew that cuts lines sets no more sails
  double alarm = 0.0;   // 0 to 1: of a refusal
  void settle() { alarm = settled(alarm, 0.05); }
  bool operator==(const LeverFaceShown&) const = default;
};

struct HelmFaceShown {
  engine::Vec2 center{0.0f};
  double half = 0.0, radius = 0.0, knob = 0.0, point = 1.0, size = 1.0, opacity = 1.0;
  double rudder = 0.0;
  int cue = 0;        // turn there to bring the guns to bear: −1 left, 1 right
  double beat = 0.0;  // 0 to 1, while there is one
  bool titled = false;
  void settle() { beat = settled(beat, 0.05); }
  bool operator==(const HelmFaceShown&) const = default;
};

// Around what a newcomer should press now. For the view, which has no place, a thumb that drags.
struct RingShown {
  engine::Vec2 center{0.0f};
  double radius = 0.0, point = 1.0, beat = 0.0;
  engine::Color color;
  bool drags = false;
  void settle() { beat = settled(beat, 0.02); }
  bool operator==(const RingShown&) const = default;
};

template <class Shown>
class TouchFace final : public Drawn<Shown> {
 public:
  using Drawn<Shown>::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;  // touch_faces_paint.cpp
};

template <>
void TouchFace<PauseFaceShown>::draw(engine::Canvas& canvas);
template <>
void TouchFace<FireFaceShown>::draw(engine::Canvas& canvas);
template <>
void TouchFace<HarpoonFaceShown>::draw(engine::Canvas& canvas);
template <>
void TouchFace<SpyFaceShown>::draw(engine::Canvas& canvas);
template <>
void TouchFace<LockFaceShown>::draw(engine::Canvas& canvas);
template <>
void TouchFace<CutFaceShown>::draw(engine::Canvas& canvas);
template <>
void TouchFace<SupplyFaceShown>::draw(engine::Canvas& canvas);
template <>
void TouchFace<LeverFaceShown>::draw(engine::Canvas& canvas);
template <>
void TouchFace<HelmFaceShown>::draw(engine::Canvas& canvas);
template <>
void TouchFace<RingShown>::draw(engine::Canvas& canvas);
template <>
void TouchFace<UpgradeShown>::draw(engine::Canvas& canvas);

class TouchFaces : public engine::Listener {
 public:
  TouchFaces(engine::Ui& ui, const Kit& kit, const Match& match, const Camera& camera, const Input& input,
             const Touch& touch);
  ~TouchFaces() { _root.free(); }
  void listen(MatchEvents& events);
  void mark(const std::optional<MarkedControl>& control) { _marked = control; }
  void frame(const HudFrame& frame, double dt);

 private:
  ButtonPlace place(TouchPart part) const;
  bool is_refused(TouchPart part) const;
  double opacity(TouchPart part) const;

  void show_fire();
  void show_harpoon();
  void show_supply(SupplyAction action, TouchPart part, double used);
  void show_lever(const HudFrame& frame);
  void show_helm(const HudFrame& frame);
  void show_ring(const HudFrame& frame);
  bool is_titled(const HudFrame& frame) const;  // the player still has to learn what is what
  void show_upgrade();

  const Match& _match;
  const Ship& _player;
  const Camera& _camera;
  const Input& _input;
  const Touch& _touch;

  engine::Control& _root;
  TouchFace<LeverFaceShown>& _lever;
  TouchFace<HelmFaceShown>& _helm;
  TouchFace<HarpoonFaceShown>& _harpoon;
  TouchFace<FireFaceShown>& _fire;
  TouchFace<SpyFaceShown>& _spy;
  TouchFace<LockFaceShown>& _lock;
  TouchFace<CutFaceShown>& _cut;
  engine::ByKind<SupplyAction, TouchFace<SupplyFaceShown>*> _supplies;
  TouchFace<PauseFaceShown>& _pause;
  TouchFace<RingShown>& _ring;
  TouchFace<UpgradeShown>& _upgraded;

  bool _was_titled = false;  // in this match
  std::optional<MarkedControl> _marked;
  double _now = 0.0;  // seconds
  struct {
    TouchPart part = TouchPart::FIRE;  // that stands for it
    int level = 1;
    double at = -engine::INF;
  } _upgrade;
};

}  // namespace kav
