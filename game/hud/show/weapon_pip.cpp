#include "game/hud/show/weapon_pip.h"

#include "game/ui_kits/show/kit_controls.h"
#include "game/ui_kits/show/tiers.h"

namespace kav {
namespace {

using engine::Canvas, engine::Color, engine::Vec2, engine::with_alpha;

constexpr double RADIUS = 12.5, RIM = 3.0;
constexpr double TAB_HEIGHT = 19.0, TAB_BELOW = 15.5;  // from the disc's middle to the tab's
constexpr double FLASH_S = 0.12, PULSE_S = 1.6;
constexpr Color BRASS = engine::rgb(0xf6e7c1), BALL_EDGE = engine::rgb(0x8a7a5c), IRON = engine::rgb(0x2b2b30);

void draw_empty(Canvas& canvas, const Vec2& center) {
  constexpr int DASHES = 10;
  for (int dash = 0; dash < DASHES; ++dash) {
    const double from = dash * engine::TAU / DASHES;
    draw_arc(canvas, center, 12.0, 2.0, from, from + engine::TAU / DASHES / 2.0, with_alpha(C_DIM, 0.8));
  }
}

// A disc that is filled from below, like a glass.
void draw_rising(Canvas& canvas, const Vec2& center, double radius, double share, const Color& color) {
  const double chord = std::asin(engine::clamp(1.0 - 2.0 * share, -1.0, 1.0));
  std::array<Vec2, 17> points;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const double angle = engine::lerp(chord, engine::PI - chord, static_cast<double>(i) / 16.0);
    points[i] = center + Vec2(std::cos(angle), std::sin(angle)) * static_cast<float>(radius);
  }
  canvas.draw_colored_polygon(points, color);
}

void draw_ball(Canvas& canvas, const Vec2& center) {
  constexpr double BALL = 0.46 * RADIUS;
  draw_disc(canvas, center, BALL + 1.2, BALL_EDGE);
  draw_disc(canvas, center, BALL, IRON);
  draw_disc(canvas, center - Vec2(0.38 * BALL), 0.28 * BALL, {1.0f, 1.0f, 1.0f, 0.9f});
}

}  // namespace

void WeaponPip::frame(const WeaponPipShown& now, double dt) {
  const WeaponPipShown before = _shown;
  if (_flash_s > 0.0) {
    _flash_s = std::max(_flash_s - dt, 0.0);
    repaint();
  }
  if (!show(now)) return;
  const bool same_weapon = before.level > 0 && _shown.level > 0 && !before.line_out && !_shown.line_out;
  if (same_weapon && before.ready < 1.0 && _shown.ready >= 1.0) _flash_s = FLASH_S;
}

void WeaponPip::pulse(engine::Tweens& tweens) { run_pulse(tweens, *this, PULSE_S, _pulse); }

Vec2 WeaponPip::content_size() const { return {30.0f, 40.0f}; }

void WeaponPip::draw(Canvas& canvas) {
  const Vec2 center(size().x / 2.0f, 15.0f);
  if (_shown.level <= 0) return draw_empty(canvas, center);
  const Color color = level_color(_shown.level);
  if (_shown.level >= 3) draw_ring(canvas, center, RADIUS + 3.6, 4.0, with_alpha(color, 0.3));
  draw_disc(canvas, center, RADIUS + 2.0, ink(0.92));
  draw_face(canvas, center, color);
  const bool reloading = !_shown.line_out && _shown.ready < 1.0;
  draw_ring(canvas, center, RADIUS - 1.0, RIM, with_alpha(color, reloading ? 0.8 : 1.0));
  if (_flash_s > 0.0) {
    draw_disc(canvas, center, RADIUS, {1.0f, 1.0f, 1.0f, static_cast<float>(0.9 * _flash_s / FLASH_S)});
  }
  if (_pulse < 1.0) draw_pulse(canvas, center, color);
  const double swell = 1.0 + 0.6 * std::max(0.0, 1.0 - 2.5 * _pulse);
  draw_tier_badge(canvas, center + Vec2(0.0, TAB_BELOW), TAB_HEIGHT * swell, _shown.level);
}

void WeaponPip::draw_face(Canvas& canvas, const Vec2& center, const Color& color) const {
  if (_shown.line_out) {
    draw_disc(canvas, center, RADIUS, C_CYAN);
    draw_ring(canvas, center, 0.42 * RADIUS, 2.2, C_INK);
  } else if (_shown.ready >= 1.0) {
    draw_disc(canvas, center, RADIUS, BRASS);
    draw_ball(canvas, center);
  } else {
    draw_disc(canvas, center, RADIUS, C_TRACK);
    if (_shown.ready > 0.02) draw_rising(canvas, center, RADIUS - 0.5, _shown.ready, engine::darkened(color, 0.12));
  }
}

void WeaponPip::draw_pulse(Canvas& canvas, const Vec2& center, const Color& color) const {
  constexpr double WASHES_UNTIL = 0.35;
  if (_pulse < WASHES_UNTIL) {
    draw_disc(canvas, center, RADIUS, with_alpha(color, 0.75 * (1.0 - _pulse / WASHES_UNTIL)));
  }
  draw_tier_pulse(canvas, center, RADIUS + 2.0, _pulse, _shown.level, 26.0);
}

}  // namespace kav
