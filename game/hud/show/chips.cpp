#include "game/hud/show/chips.h"

#include "game/ui_kits/show/kit_controls.h"
#include "game/ui_kits/show/tiers.h"

namespace kav {

using engine::Canvas, engine::Color, engine::Rect, engine::Vec2, engine::with_alpha;

void draw_plain_item(Canvas& canvas, const Kit& kit, const Rect& rect, const engine::SpriteRef& icon, double alpha) {
  constexpr double INSET = 0.14;
  canvas.draw_style_box(*kit.glass(Glass::PLAIN), rect);
  draw_icon(canvas, icon, rect.grown(-INSET * rect.size.x), with_alpha({}, 0.9 * alpha));
}

// --- ChipIcon

void ChipIcon::pop(engine::Tweens& tweens) {
  constexpr double POP_S = 1.2;
  run_pulse(tweens, *this, POP_S, _pop);
}

void ChipIcon::draw(Canvas& canvas) {
  const Rect rect{Vec2(0.0f), size()};
  if (_shown.plain) return draw_plain_item(canvas, _kit, rect, _shown.icon, _shown.alpha);
  const double swell = 0.3 * std::max(0.0, 1.0 - 3.0 * _pop);
  draw_tier_pulse(canvas, rect.center(), rect.size.x / 2.0, _pop, std::max(_shown.level, 1), 0.7 * rect.size.x);
  draw_level_chip(canvas, rect.grown(0.5 * swell * rect.size.x), _shown.level, _shown.icon, _shown.alpha);
}

// --- Tile

void Tile::draw(Canvas& canvas) {
  const Rect rect{Vec2(0.0f), size()};
  if (_shown.kind != TileShown::Kind::NEXT) {
    const bool filled = _shown.kind == TileShown::Kind::ITEM;
    return draw_level_chip(canvas, rect, filled ? _shown.level : 0, filled ? _shown.icon : nullptr);
  }
  const TextMark faint{.color = {0.95f, 0.89f, 0.72f, 0.6f}, .outline = 0};
  draw_box(canvas, rect, {0.0f, 0.0f, 0.0f, 0.12f}, 8.0, with_alpha(C_DIM, 0.35), 2.0);
  draw_centered(canvas, _kit, rect.center() - Vec2(0.0f, 11.0f), "Ship", faint);
  draw_centered(canvas, _kit, rect.center() + Vec2(0.0f, 11.0f), level_label(_shown.level), faint);
}

// --- CrewPills

static constexpr Vec2 PILL{20.0f, 18.0f};
static constexpr double GAP = 3.0;

bool CrewPills::show(const CrewPillsShown& now) {
  if (!Drawn::show(now)) return false;
  rearrange();
  return true;
}

double CrewPills::pill_width() const {
  constexpr double LEAST = 10.0;
  const auto heads = static_cast<double>(_shown.guns.size());
  if (heads == 0.0 || _shown.width <= 0.0) return PILL.x;
  return engine::clamp<double>((_shown.width - (heads - 1.0) * GAP) / heads, LEAST, PILL.x);
}

Vec2 CrewPills::content_size() const {
  const auto heads = static_cast<double>(_shown.guns.size());
  return {std::max(0.0, heads * (pill_width() + GAP) - GAP), PILL.y};
}

void CrewPills::draw(Canvas& canvas) {
  constexpr Color UNARMED{0.16f, 0.12f, 0.09f, 0.95f};
  const double width = pill_width(), radius = std::round(0.32 * std::min<double>(width, PILL.y));
  Rect pill{{0.0f, (size().y - PILL.y) / 2.0f}, Vec2(width, PILL.y)};
  for (const int gun : _shown.guns) {
    if (gun > 1) {
      draw_level_pill(canvas, pill, gun);
    } else {
      draw_box(canvas, pill, UNARMED, radius, with_alpha(C_DIM, 0.85), 2.0);
    }
    pill.pos.x += static_cast<float>(width + GAP);
  }
}

}  // namespace kav
