#include "game/hud/show/discs.h"

#include "game/ui_kits/show/glyphs.h"

namespace kav {
namespace {

using engine::Canvas, engine::Color, engine::Rect, engine::TAU, engine::Vec2;

}  // namespace

// --- Medallion

void Medallion::draw(Canvas& canvas) {
  constexpr double DESIGN_PX = 96.0, TRACK_BRIGHTNESS = 0.75, PROGRESS_LIFT = 0.22;
  const Vec2 center = size() * 0.5f;
  const double scale = std::min(size().x, size().y) / DESIGN_PX, radius = 44.0 * scale;
  const Color color = level_color(clamp_level(_shown.level));
  draw_disc(canvas, center, 40.0 * scale, ink(0.92));
  draw_ring(canvas, center, radius, 7.0, ink(0.9));
  draw_ring(canvas, center, radius, 5.0, engine::darkened(color, 1.0 - TRACK_BRIGHTNESS));
  if (_shown.frac > 0.0) {
    draw_arc(canvas, center, radius, 6.0, UP, UP + TAU * _shown.frac, engine::lightened(color, PROGRESS_LIFT));
  }
  draw_centered(canvas, _kit, center - Vec2(0.0, 15.0 * scale), "SHIP", {.color = C_ROPE, .outline = 0});
  draw_centered(canvas, _kit, center + Vec2(0.0, 13.0 * scale), fmt::format("{}", _shown.level),
                {.size = 40, .face = Face::DISPLAY});
}

// --- CountRing

void CountRing::draw(Canvas& canvas) {
  const Vec2 center = size() * 0.5f;
  draw_disc(canvas, center, 22.0, ink(0.9));
  const double frac = _shown.seconds ? _shown.frac : 1.0;
  if (frac > 0.0) draw_arc(canvas, center, 20.0, 4.0, UP, UP + TAU * frac, C_DANGER_T);
  draw_centered(canvas, _kit, center, _shown.seconds ? fmt::format("{}", *_shown.seconds) : "—",
                {.size = SIZE_BODY, .face = Face::DISPLAY, .outline = 3});
}

// --- LevelBadge

void LevelBadge::draw(Canvas& canvas) {
  const Vec2 center = size() * 0.5f;
  draw_disc(canvas, center, 14.0, ink(0.95));
  draw_ring(canvas, center, 12.5, 3.5, level_color(_shown.level));
  draw_centered(canvas, _kit, center, fmt::format("{}", _shown.level), {.outline = 0});
}

// --- SailGauge

void SailGauge::draw(Canvas& canvas) {
  constexpr Color UNLIT{1.0f, 1.0f, 1.0f, 0.16f};
  for (int bar = 0; bar < 4; ++bar) {
    const auto height = static_cast<float>(10 + 6 * bar);
    const Rect rect{{8.0f * static_cast<float>(bar), size().y - height}, {6.0f, height}};
    canvas.draw_rect(rect.grown(1.0), ink(0.8));
    canvas.draw_rect(rect, _shown.throttle >= 0 && bar <= _shown.throttle ? C_CREAM : UNLIT);
  }
}

// --- CheckMark

void CheckMark::draw(Canvas& canvas) {
  const Vec2 center = size() * 0.5f;
  if (_shown.done) return draw_check(canvas, center, 4.0, C_GOOD);
  draw_ring(canvas, center, 9.0, 2.5, C_DIM);
}

// --- WeaponDisc

WeaponDisc::WeaponDisc(Kind kind, std::string disc_name) : Control(std::move(disc_name)), _kind(kind) {}

void WeaponDisc::draw(Canvas& canvas) {
  const Vec2 center = size() * 0.5f;
  const float radius = std::min(center.x, center.y) - 1.0f;
  draw_disc(canvas, center, radius, ink(0.94));
  draw_ring(canvas, center, radius - 0.5, 1.5, engine::with_alpha(C_TRIM, 0.9));
  const auto draw_glyph = _kind == Kind::CANNON ? draw_cannon_glyph : draw_harpoon_glyph;
  draw_glyph(canvas, center, radius, C_PARCH);
}

// --- HaloIcon

HaloIcon::HaloIcon(engine::SpriteRef icon, const Color& tint, std::string icon_name)
    : Control(std::move(icon_name)), _icon(std::move(icon)), _tint(tint) {}

void HaloIcon::draw(Canvas& canvas) {
  constexpr double HALO_PX = 2.0;
  const Rect inner = Rect{Vec2(0.0f), size()}.grown(-HALO_PX);
  for (int way = 0; way < 8; ++way) {
    const Vec2 aside = pointing(way * TAU / 8.0) * static_cast<float>(HALO_PX);
    draw_icon(canvas, _icon, {inner.pos + aside, inner.size}, ink(0.9));
  }
  draw_icon(canvas, _icon, inner, _tint);
}

}  // namespace kav
