// The shapes that readouts are drawn from. Their edges are soft, so that they look smooth at every scale.
//
// Angles of arcs are the canvas's: 0 points right. Those of `pointing` are a compass's: 0 points up. Both grow
// clockwise.
#pragma once

#include "game/ui_kits/show/kav_ui_kit.h"

namespace kav {

inline constexpr engine::Color CLEAR{0.0f, 0.0f, 0.0f, 0.0f};
inline constexpr double UP = -engine::PI / 2.0;  // of an arc

inline engine::Vec2 pointing(double angle) {
  return {static_cast<float>(std::sin(angle)), static_cast<float>(-std::cos(angle))};
}

void draw_disc(engine::Canvas& canvas, const engine::Vec2& center, double radius, const engine::Color& color);
void draw_ring(engine::Canvas& canvas, const engine::Vec2& center, double radius, double width,
               const engine::Color& color);
void draw_arc(engine::Canvas& canvas, const engine::Vec2& center, double radius, double width, double from, double to,
              const engine::Color& color);
void draw_stroke(engine::Canvas& canvas, std::span<const engine::Vec2> points, double width,
                 const engine::Color& color);
void draw_outline(engine::Canvas& canvas, std::span<const engine::Vec2> polygon, double width,
                  const engine::Color& color);
void draw_box(engine::Canvas& canvas, const engine::Rect& rect, const engine::Color& fill, double radius,
              const engine::Color& border = CLEAR, double border_px = 0.0);
// The part of a rectangle that a share of its width covers.
engine::Rect left_share(const engine::Rect& rect, double share);

void draw_check(engine::Canvas& canvas, const engine::Vec2& center, double width, const engine::Color& color);
void draw_icon(engine::Canvas& canvas, const engine::SpriteRef& icon, const engine::Rect& rect,
               const engine::Color& tint = {});

// A banner's ribbon; its ends keep their shape.
void draw_ribbon(engine::Canvas& canvas, const Kit& kit, Ribbon tone, const engine::Rect& rect);

// One line of text around a point, on a dark outline.
struct TextMark {
  int size = MIN_TEXT;
  engine::Color color = C_TEXT;
  Face face = Face::BODY;
  int outline = 4;
};
void draw_centered(engine::Canvas& canvas, const Kit& kit, const engine::Vec2& center, std::string_view text,
                   const TextMark& mark = {});

}  // namespace kav
