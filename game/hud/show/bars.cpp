#include "game/hud/show/bars.h"

namespace kav {
namespace {

using engine::Canvas, engine::Color, engine::Rect, engine::Vec2, engine::with_alpha;

constexpr double SEEN = 0.002;  // a share of a bar that the eye can tell apart, and a pulse in steps
constexpr double PULSE_STEP = 0.05, FLASH_STEP = 0.02;

constexpr Color white(double alpha) { return {1.0f, 1.0f, 1.0f, static_cast<float>(alpha)}; }
bool exceeds(double share, double frac) { return share > frac + SEEN; }
Color preview_color(const Color& color, double pulse) { return with_alpha(color, 0.28 + 0.27 * pulse); }

// A strip of light along the top of what fills a bar.
void draw_gloss(Canvas& canvas, const Rect& filled, double alpha) {
  constexpr float INSET = 3.0f;
  const Rect strip{filled.pos + Vec2(std::min(INSET, filled.size.x / 4.0f), 1.0f),
                   {std::max(filled.size.x - 2.0f * INSET, 0.0f), std::max(1.0f, 0.3f * filled.size.y)}};
  draw_box(canvas, strip, white(alpha), strip.size.y / 2.0f);
}

}  // namespace

// --- MiniBar

MiniBar::MiniBar(const Kit& kit, const Color& track, std::string bar_name)
    : Drawn(kit, std::move(bar_name)), _track(track) {}

void MiniBar::draw(Canvas& canvas) {
  constexpr double INSET = 1.5, CORNER = 2.0;
  const Rect all{Vec2(0.0f), size()};
  const bool framed = _track.a > 0.99f;
  if (framed) draw_box(canvas, all.grown(INSET), ink(0.9), CORNER + INSET);
  draw_box(canvas, all, _track, CORNER);
  if (_shown.frac > 0.0) draw_box(canvas, left_share(all.grown(-INSET), _shown.frac), _shown.color, CORNER);
}

// --- HullBar

void HullBarShown::settle() {
  for (double* share : {&frac, &ghost}) *share = settled_share(*share, SEEN);
  if (preview >= 0.0) preview = settled_share(preview, SEEN);
  pulse = settled(pulse, PULSE_STEP);
  flash = settled(flash, FLASH_STEP);
}

void HullBar::draw(Canvas& canvas) {
  constexpr double INSET = 3.0, CORNER = 9.0, INNER_CORNER = 7.0, LEAST_FILL_PX = 10.0;
  constexpr Color FRAME{0.8f, 0.6f, 0.2f, 0.9f}, FLASH{1.0f, 0.82f, 0.62f};
  const Rect all{Vec2(0.0f), size()}, inner = all.grown(-INSET);
  draw_box(canvas, all, ink(0.9), CORNER, FRAME, 2.0);

  const auto fill = [&](double share, const Color& color) {
    draw_box(canvas, left_share(inner, share), color, INNER_CORNER);
  };
  if (exceeds(_shown.ghost, _shown.frac)) fill(_shown.ghost, white(0.75));
  if (exceeds(_shown.preview, _shown.frac)) fill(_shown.preview, preview_color(_shown.color, _shown.pulse));
  if (_shown.frac > 0.0) {
    const double share = std::max(_shown.frac, LEAST_FILL_PX / inner.size.x);
    fill(share, _shown.color);
    draw_gloss(canvas, left_share(inner, share), 0.2);
  }
  if (_shown.flash > 0.0) fill(1.0, with_alpha(FLASH, 0.8 * _shown.flash));
}

// --- ShieldBar

void ShieldBarShown::settle() {
  for (double* share : {&frac, &ghost}) *share = settled_share(*share, SEEN);
  if (preview >= 0.0) preview = settled_share(preview, SEEN);
  pulse = settled(pulse, PULSE_STEP);
  crack = settled(crack, FLASH_STEP);
}

ShieldBar::ShieldBar(const Kit& kit, bool notch, std::string bar_name)
    : Drawn(kit, std::move(bar_name)), _notch(notch) {}

namespace {

// What stands in an empty bar.
void draw_shield_glyph(Canvas& canvas, const Rect& inner, const Color& color) {
  const float height = inner.size.y - 2.0f, width = 0.8f * height;
  const Vec2 at = inner.pos + Vec2(4.0f, 1.0f);
  const std::array outline{at, at + Vec2(width, 0.0f), at + Vec2(width, 0.45f * height),
                           at + Vec2(width / 2.0f, height), at + Vec2(0.0f, 0.45f * height)};
  draw_outline(canvas, outline, 1.5, with_alpha(color, 0.8));
}

// Three of them, which open as the break fades.
void draw_cracks(Canvas& canvas, const Rect& inner, double crack) {
  for (const float place : {0.17f, 0.48f, 0.81f}) {
    std::array<Vec2, 5> line;
    for (std::size_t i = 0; i < line.size(); ++i) {
      const double aside = (i % 2 == 0 ? 5.0 : -3.0) * (1.0 + place) * (0.6 + 0.4 * (1.0 - crack));
      line[i] =
          inner.pos + Vec2(inner.size.x * place + aside, -2.0f + (inner.size.y + 4.0f) * static_cast<float>(i) / 4.0f);
    }
    draw_stroke(canvas, line, 2.0, {0.06f, 0.1f, 0.16f, static_cast<float>(0.9 * crack)});
  }
}

}  // namespace

void ShieldBar::draw(Canvas& canvas) {
  const Rect all{Vec2(0.0f), size()};
  const double corner = std::floor(engine::clamp(all.size.y / 2.0, 2.0, 8.0)), border = all.size.y < 13.0f ? 1.0 : 2.0;
  draw_box(canvas, all, with_alpha(SHIELD.color_dark, 0.94), corner,
           with_alpha(SHIELD.color, _shown.frac > 0.0 ? 0.85 : 0.62), border);
  const Rect inner = all.grown(-border - 0.5);
  if (inner.size.x <= 2.0f || inner.size.y <= 1.0f) return;

  const bool empty = _shown.frac <= 0.0 && !exceeds(_shown.ghost, 0.0) && _shown.preview < 0.0;
  if (empty && inner.size.y >= 7.0f) draw_shield_glyph(canvas, inner, SHIELD.color);
  draw_fills(canvas, inner, std::max(corner - border - 1.0, 1.0));
  if (_notch)
    canvas.draw_rect({{inner.center().x - 1.0f, inner.pos.y}, {2.0f, inner.size.y}}, {0.06f, 0.04f, 0.03f, 0.55f});
  if (_shown.crack > 0.0) {
    canvas.draw_rect(inner, {0.92f, 0.97f, 1.0f, static_cast<float>(0.8 * _shown.crack)});
    draw_cracks(canvas, inner, _shown.crack);
  }
}

void ShieldBar::draw_fills(Canvas& canvas, const Rect& inner, double radius) const {
  const auto fill = [&](double share, const Color& color) {
    draw_box(canvas, left_share(inner, share), color, radius);
  };
  if (exceeds(_shown.preview, _shown.frac)) fill(_shown.preview, preview_color(SHIELD.color, _shown.pulse));
  if (exceeds(_shown.ghost, _shown.frac)) fill(_shown.ghost, white(0.7));
  if (_shown.frac <= 0.0) return;
  const double share = std::max<double>(_shown.frac, inner.size.y / inner.size.x);  // a drop at least
  fill(share, SHIELD.color);
  draw_gloss(canvas, left_share(inner, share), 0.38);
}

// --- StrengthBar

void StrengthBar::draw(Canvas& canvas) {
  const Rect all{Vec2(0.0f), size()}, ours = left_share(all, _shown.share);
  draw_box(canvas, all.grown(2.0), ink(0.9), 3.0);
  canvas.draw_rect(all, C_DANGER);
  canvas.draw_rect(ours, C_GOOD);
  canvas.draw_rect({{ours.end().x - 1.5f, -3.0f}, {3.0f, all.size.y + 6.0f}}, C_TEXT);
}

}  // namespace kav
