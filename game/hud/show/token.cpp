#include "game/hud/show/token.h"

#include "game/ui_kits/show/tiers.h"

namespace kav {

using engine::Canvas, engine::Color, engine::Rect, engine::Vec2;

namespace {

constexpr float PORTRAIT = 42.0f, SIDE_ICON = 24.0f, CHIP = 22.0f;

void draw_cross(Canvas& canvas, const Vec2& center) {
  constexpr float ARM = 15.0f;
  for (const auto& [width, color] : {std::pair(8.0, ink(0.92)), {4.5, C_DANGER}}) {
    for (const Vec2& arm : {Vec2(ARM, ARM), Vec2(ARM, -ARM)}) {
      draw_stroke(canvas, std::array{center - arm, center + arm}, width, color);
    }
  }
}

}  // namespace

void Token::draw(Canvas& canvas) {
  const Color tint = _shown.down ? Color{0.6f, 0.6f, 0.6f, 0.6f} : Color();
  const bool on_portrait = _shown.gun_level > 0;
  const float width = _shown.armor || (_shown.weapon && !on_portrait) ? 60.0f : PORTRAIT;
  const Vec2 at(std::max((size().x - width) / 2.0f, 0.0f), 0.0f);
  draw_icon(canvas, _shown.who, {at, Vec2(PORTRAIT)}, tint);
  draw_icon(canvas, _shown.armor, {at + Vec2(36.0f, -2.0f), Vec2(SIDE_ICON)}, tint);
  if (on_portrait) {
    draw_level_chip(canvas, {at + Vec2(PORTRAIT) - Vec2(0.55f, 0.85f) * CHIP, Vec2(CHIP)}, _shown.gun_level,
                    _shown.weapon, _shown.down ? 0.6 : 1.0, false);
  } else {
    draw_icon(canvas, _shown.weapon, {at + Vec2(36.0f, 20.0f), Vec2(SIDE_ICON)}, tint);
  }
  if (_shown.health) draw_health(canvas);
  if (_shown.down) draw_cross(canvas, at + Vec2(PORTRAIT / 2.0f));
}

void Token::draw_health(Canvas& canvas) const {
  constexpr Color DULL{0.27f, 0.22f, 0.16f, 0.9f};
  const float width = std::min(size().x - 4.0f, 48.0f);
  const Rect track{{(size().x - width) / 2.0f, 47.0f}, {width, 10.0f}};
  draw_box(canvas, track, ink(0.9), 2.0);
  const double share = _shown.down ? 1.0 : *_shown.health;
  if (share > 0.0) {
    canvas.draw_rect(left_share(track.grown(-1.5), share), _shown.down ? DULL : condition_color(*_shown.health));
  }
}

}  // namespace kav
