// What lies behind the menus: a still or the match's last frame, and what dims it.
#pragma once

#include "game/ui_kits/show/kav_sg.h"

namespace kav {

// Fills the canvas, and tells the glass what is behind it.
class SgBackdrop final : public engine::Control {
 public:
  explicit SgBackdrop(SG& sg, std::string backdrop_name = "Backdrop");
  ~SgBackdrop() override;

  // "ship", "harbour", "island", "isles" or another of which kav/sg/ has bg_<still>.jpg, and for large windows perhaps
  // bg_<still>_fine.jpg. It comes over the one before, which then leaves the memory. `zoom` 1 just fills the canvas;
  // `align` 0 shows the left end, 1 the right.
  void show(std::string_view still, double zoom = 1.0, double align = 0.5);
  void show(engine::Image frame);
  bool has_picture() const { return _view.picture != nullptr; }
  void clear();           // lets go of the picture: flat glass over whatever lies behind
  void frame(double dt);  // a still comes, and drifts slowly

 protected:
  void draw(engine::Canvas& canvas) override;

 private:
  struct View {
    engine::TextureRef picture;
    engine::Rect window;  // the part of the picture that shows, in shares of it
  };
  void set_picture(engine::TextureRef picture, const engine::TextureRef& frosted);
  void look_through();
  void draw_view(engine::Canvas& canvas, const View& view, double alpha) const;

  SG& _sg;
  std::string _still;    // its file; "": a frame, or nothing
  View _view, _leaving;  // the second lies behind while the first comes
  double _come = 1.0;    // so far; 1 is all of it
  double _zoom = 1.0, _align = 0.5, _time = 0.0;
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
