// How a box looks: filled, framed, cut from a picture, or nothing but its margins.
//
// Styles are shared by the controls that show them. Whoever changes one that is on screen calls Ui::restyle().
#pragma once

#include "engine/show/canvas.h"

namespace engine {

class StyleBox {
 public:
  virtual ~StyleBox() = default;

  Sides content;  // how far what stands in the box keeps from its edges
  Sides expand;   // how far the box is drawn beyond them; may be negative

  virtual void draw(Canvas& canvas, const Rect& rect) const = 0;  // `rect` is without `expand`
};
using StyleRef = std::shared_ptr<StyleBox>;

class FlatStyle final : public StyleBox {
 public:
  Color fill;
  bool draw_center = true;
  Sides border;
  Color border_color{0.0f, 0.0f, 0.0f, 0.0f};
  std::array<double, 4> radius{};  // top left, top right, bottom right, bottom left
  int corner_detail = 8;           // segments of a corner at most
  bool soft = true;
  double soft_size = 1.0;
  double shadow_size = 0.0;
  Color shadow_color{0.0f, 0.0f, 0.0f, 0.6f};
  Vec2 shadow_offset{0.0f};

  void set_radius(double all) { radius.fill(all); }
  void draw(Canvas& canvas, const Rect& rect) const override;
};

class PictureStyle final : public StyleBox {
 public:
  SpriteRef sprite;
  Sides margins;  // of the nine patches, in pixels of the picture
  bool draw_center = true, tiled = false;
  Color tint;

  void draw(Canvas& canvas, const Rect& rect) const override;
};

}  // namespace engine
