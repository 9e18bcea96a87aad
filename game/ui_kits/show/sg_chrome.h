// Glass, ropes and shadows, of which the menus' surfaces are made, and the picture that lies behind all of them.
//
// Glass shows the backdrop blurred, wherever the pane lies or moves. Without a blurred picture it is a flat tint.
#pragma once

#include "game/ui_kits/show/kav_sg.h"

namespace kav {

struct SgGlass {
  engine::Color tint = SG::TINT;
  engine::Color sheen = SG::SHEEN;  // light from above…
  double sheen_end = 0.44;          // …which ends at this share of the height
};

void draw_glass(SG& sg, engine::Canvas& canvas, const engine::Rect& rect, double radius_pt, const SgGlass& glass);
// The sheen alone goes on where another surface lies over a part of the pane.
void draw_rope(SG& sg, engine::Canvas& canvas, const engine::Rect& rect, const engine::Color& color, double weight);
// Without a fall it is a glow.
void draw_shadow(SG& sg, engine::Canvas& canvas, const engine::Rect& rect, const engine::Color& color, double blur_pt,
                 double fall_pt = 0.0);
void draw_flat(engine::Canvas& canvas, const engine::Rect& rect, const engine::Color& fill, double radius,
               const engine::Color& edge = {0, 0, 0, 0}, double edge_width = 0.0);
// Around what has the focus. `radius_pt` is that of the control.
void draw_focus_ring(SG& sg, engine::Canvas& canvas, const engine::Rect& rect, double radius_pt);

// A still, or the match's last frame, behind the menus.
class SgBackdrop final : public engine::Control {
 public:
  explicit SgBackdrop(SG& sg, std::string backdrop_name = "Backdrop");

  // "ship", "harbour", "island", "isles": kav/sg/bg_<still>.jpg, and frost_<still>.png for the glass. `zoom` 1 fills
  // the screen; `align` 0 shows the left end, 1 the right.
  void show(std::string_view still, double zoom = 1.0, double align = 0.5);
  void show(const engine::Image& frame);  // blurred for the glass
  void clear();                           // lets go of the pictures: flat glass over whatever lies behind
  void frame(double dt);                  // the still drifts slowly

 protected:
  void draw(engine::Canvas& canvas) override;

 private:
  void map_glass();

  SG& _sg;
  std::string _still;
  engine::TextureRef _picture;
  double _zoom = 1.0, _align = 0.5, _t = 0.0;
  engine::Rect _window;  // the part of the picture that shows, in shares
};

// Dims what lies behind it. That of a popup takes the pointer.
class SgScrim final : public engine::Control {
 public:
  explicit SgScrim(bool popup = false, std::string scrim_name = "SgScrim");

 protected:
  void draw(engine::Canvas& canvas) override;
};

}  // namespace kav
