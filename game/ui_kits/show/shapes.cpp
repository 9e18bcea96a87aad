/*
 * Thin helpers that turn a shape in pixels into canvas calls, so that callers share the same soft
 * edges and text placement. Rings go through draw_arc, and outlines and check marks through
 * draw_stroke. Nothing is kept between calls, so whatever is drawn later lies on top.
 */
#include "game/ui_kits/show/shapes.h"

namespace kav {

using engine::Canvas, engine::Color, engine::Rect, engine::Vec2;

void draw_disc(Canvas& canvas, const Vec2& center, double radius, const Color& color) {
  canvas.draw_circle(center, radius, color, true, -1.0, true);
}

void draw_ring(Canvas& canvas, const Vec2& center, double radius, double width, const Color& color) {
  draw_arc(canvas, center, radius, width, 0.0, engine::TAU, color);
}

void draw_arc(Canvas& canvas, const Vec2& center, double radius, double width, double from, double to,
              const Color& color) {
  if (radius > 0.0) canvas.draw_arc(center, radius, from, to, color, width, true);
}

void draw_stroke(Canvas& canvas, std::span<const Vec2> points, double width, const Color& color) {
  canvas.draw_polyline(points, color, width, true);
}

// Needs at least one point, as the first is repeated to close the line. The buffer takes 31 points
// and that repeat; points beyond the 31st are left out.
void draw_outline(Canvas& canvas, std::span<const Vec2> polygon, double width, const Color& color) {
  constexpr std::size_t MOST = 31;
  std::array<Vec2, MOST + 1> closed;
  const std::size_t count = std::min(polygon.size(), MOST);
  std::ranges::copy(polygon.first(count), closed.begin());
  closed[count] = polygon[0];
  draw_stroke(canvas, std::span(closed).first(count + 1), width, color);
}

void draw_box(Canvas& canvas, const Rect& rect, const Color& fill, double radius, const Color& border,
              double border_px) {
  engine::FlatStyle style;
  style.fill = fill;
  style.set_radius(radius);
  style.border = engine::Sides::all(static_cast<float>(border_px));
  style.border_color = border;
  canvas.draw_style_box(style, rect);
}

// A share of 0.25 of 200 px gives 50; one of 1.5 gives the full 200, never more.
Rect left_share(const Rect& rect, double share) {
  return {rect.pos, {rect.size.x * static_cast<float>(engine::clamp(share, 0.0, 1.0)), rect.size.y}};
}

void draw_check(Canvas& canvas, const Vec2& center, double width, const Color& color) {
  const std::array points{center + Vec2(-8.0f, 0.0f), center + Vec2(-2.0f, 7.0f), center + Vec2(9.0f, -7.0f)};
  draw_stroke(canvas, points, width, color);
}

void draw_icon(Canvas& canvas, const engine::SpriteRef& icon, const Rect& rect, const Color& tint) {
  if (icon) canvas.draw_texture_rect(*icon, rect, tint);
}

void draw_ribbon(Canvas& canvas, const Kit& kit, Ribbon tone, const Rect& rect) {
  constexpr engine::Sides ENDS{120.0f, 30.0f, 120.0f, 50.0f};
  const engine::SpriteRef& sprite = kit.ribbon(tone);
  // The last factor is the rectangle's height over the sprite's: where a sprite 200 high is drawn
  // 50 high it is 0.25, and an end of 120 comes to 30.
  if (sprite) canvas.draw_nine_patch(*sprite, rect, ENDS, {}, true, false, rect.size.y / sprite->size().y);
}

void draw_centered(Canvas& canvas, const Kit& kit, const Vec2& center, std::string_view text, const TextMark& mark) {
  const engine::Font& font = kit.font(mark.face);
  // The start is on the baseline. With an ascent of 20 and a descent of 6 it lies 7 below the
  // centre, so the text reaches 13 up and 13 down.
  const Vec2 start =
      center + Vec2(-font.width(text, mark.size) / 2.0, (font.ascent(mark.size) - font.descent(mark.size)) / 2.0);
  // Before the letters, so that it lies beneath them; it fades with their alpha.
  if (mark.outline > 0) {
    canvas.draw_string_outline(font, start, text, mark.size, mark.outline, ink(0.9 * mark.color.a));
  }
  canvas.draw_string(font, start, text, mark.size, mark.color);
}

}  // namespace kav
