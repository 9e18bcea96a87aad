// Arrows: which side is aimed at, how fast the ship sails, and where safety lies.
#pragma once

#include "game/hud/show/drawn.h"
#include "game/rules/words.h"

namespace kav {

// Beside the broadside's cannons; bright while that side is aimed at.
struct SideArrowShown {
  bool on = false;
  bool operator==(const SideArrowShown&) const = default;
};
class SideArrow final : public Drawn<SideArrowShown> {
 public:
  SideArrow(const Kit& kit, Side side, std::string arrow_name = {});

 private:
  void draw(engine::Canvas& canvas) override;
  const Side _side;
};

// A round badge that points somewhere, or says with a check that one is there.
struct DirArrowShown {
  double angle = 0.0;
  engine::Color color = C_WARN;
  bool check = false;
  double pulse = 0.0;  // 0 to 1
  void settle();
  bool operator==(const DirArrowShown&) const = default;
};
class DirArrow final : public Drawn<DirArrowShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
};

// The large arrow to where the player should sail, over the whole screen. It stands around the middle, and at a screen
// edge while that lies behind the camera.
struct SafeArrowShown {
  double angle = 0.0;
  engine::Color color = C_WARN;
  bool strong = false;
  std::string_view words = "Safety";  // below it, at an edge
  double pulse = 0.0;                 // 0 to 1
  // Where touch controls leave room at the edges: x of the left and of the right place, and their height.
  struct Edges {
    double left = 0.0, right = 0.0, y = 0.0;
    bool operator==(const Edges&) const = default;
  };
  std::optional<Edges> edges;
  double top = 0.0;  // px down to which something covers the middle of the upper edge
  bool operator==(const SafeArrowShown&) const = default;
};
class SafeArrow final : public Drawn<SafeArrowShown> {
 public:
  using Drawn::Drawn;

  void point(const SafeArrowShown& now);  // show(), and decides where the arrow stands
  bool pinned() const { return _pinned; }
  engine::Rect covered() const;  // by it and its words, on the canvas

 private:
  struct Spot {
    engine::Vec2 at{0.0f};
    double angle = 0.0;
  };
  Spot spot() const;
  void draw(engine::Canvas& canvas) override;

  bool _pinned = false;
};

}  // namespace kav
