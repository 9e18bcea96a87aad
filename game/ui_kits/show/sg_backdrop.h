// What lies behind the menus: a still or the match's last frame, and what dims it.
#pragma once

#include "game/ui_kits/show/kav_sg.h"

namespace kav {

// Fills the canvas, and tells the glass what is behind it.
class SgBackdrop final : public engine::Control {
 public:
  explicit SgBackdrop(SG& sg, std::string backdrop_name = "Backdrop");
  ~SgBackdrop() override;

  // "ship", "harbour", "island", "isles" or another of which kav/sg/ has bg_<still>.jpg. `zoom` 1 just fills the
  // canvas; `align` 0 shows the left end, 1 the right. One still is kept in memory.
  void show(std::string_view still, double zoom = 1.0, double align = 0.5);
  void show(engine::Image frame);
  void clear();           // lets go of the picture: flat glass over whatever lies behind
  void frame(double dt);  // a still drifts slowly

 protected:
  void draw(engine::Canvas& canvas) override;

 private:
  void set_picture(engine::TextureRef picture, const engine::TextureRef& frosted);
  void look_through();

  SG& _sg;
  std::string _still;
  engine::TextureRef _picture;
  double _zoom = 1.0, _align = 0.5, _time = 0.0;
  engine::Rect _window;  // the part of the picture that shows, in shares of it
};

// Dims what lies behind. That of a popup is darker and takes the pointer.
class SgScrim final : public engine::Control {
 public:
  explicit SgScrim(bool popup = false, std::string scrim_name = "SgScrim");

 protected:
  void draw(engine::Canvas& canvas) override;

 private:
  const engine::Color _color;
};

}  // namespace kav
