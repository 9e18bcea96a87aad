#include "game/ui_kits/show/screen_layout.h"

namespace kav {

using engine::Vec2;

engine::Rect ScreenLayout::room(const Vec2& canvas) const {
  return {covered.start(), glm::max(canvas - covered.sum(), Vec2(0.0f))};
}

void ScreenLayout::place(engine::Control& control, const Vec2& share, const Vec2& pos, const Vec2& size,
                         const Vec2& grow) const {
  const Vec2 start = covered.start(), point = start - covered.sum() * share;  // from the same share of the canvas
  control.set_grow(grow);
  control.place_at(share, point + pos * static_cast<float>(scale), size);
  control.scale = Vec2(scale);
  control.pivot = (Vec2(1.0f) - grow) * 0.5f;
}

}  // namespace kav
