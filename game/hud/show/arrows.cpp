#include "game/hud/show/arrows.h"

namespace kav {
namespace {

using engine::Canvas, engine::Color, engine::Vec2;

constexpr double SEEN_RAD = 0.002, PULSE_STEP = 0.05;

// How an arrow is cut, in shares of its length.
struct ArrowShape {
  float tip, neck, tail;  // along it, from the point that it is placed by
  float head, shaft;      // half widths
};
constexpr ArrowShape BADGE_ARROW{0.56f, 0.06f, -0.38f, 0.36f, 0.12f};
constexpr ArrowShape LONG_ARROW{0.55f, 0.2f, -0.45f, 0.19f, 0.06f};

std::array<Vec2, 7> arrow(const Vec2& at, double angle, double length, const ArrowShape& shape) {
  const Vec2 way = pointing(angle) * static_cast<float>(length), across(-way.y, way.x);
  return {at + way * shape.tip,
          at + way * shape.neck + across * shape.head,
          at + way * shape.neck + across * shape.shaft,
          at + way * shape.tail + across * shape.shaft,
          at + way * shape.tail - across * shape.shaft,
          at + way * shape.neck - across * shape.shaft,
          at + way * shape.neck - across * shape.head};
}

}  // namespace

// --- SideArrow

SideArrow::SideArrow(const Kit& kit, Side side, std::string arrow_name)
    : Drawn(kit, std::move(arrow_name)), _side(side) {}

void SideArrow::draw(Canvas& canvas) {
  const Vec2 center = size() * 0.5f;
  const float way = _side == Side::PORT ? -1.0f : 1.0f;
  canvas.draw_colored_polygon(
      std::array{center + Vec2(7.0f * way, 0.0f), center + Vec2(-6.0f * way, -9.0f), center + Vec2(-6.0f * way, 9.0f)},
      _shown.on ? C_CREAM : C_DIM, true);
}

// --- DirArrow

void DirArrowShown::settle() {
  angle = settled(angle, SEEN_RAD);
  pulse = settled(pulse, PULSE_STEP);
}

void DirArrow::draw(Canvas& canvas) {
  const Vec2 center = size() * 0.5f;
  if (_shown.check) {
    draw_check(canvas, center, 7.0, ink(0.92));
    draw_check(canvas, center, 3.5, _shown.color);
    return;
  }
  const double radius = (std::min(center.x, center.y) - 1.0) * (1.0 + 0.15 * _shown.pulse);
  draw_disc(canvas, center, radius, ink(0.92));
  draw_ring(canvas, center, radius - 0.5, 1.6, engine::with_alpha(_shown.color, 0.75));
  const Vec2 ahead = pointing(_shown.angle) * static_cast<float>(0.08 * radius);
  canvas.draw_colored_polygon(arrow(center + ahead, _shown.angle, 1.6 * radius, BADGE_ARROW), _shown.color, true);
}

// --- SafeArrow

namespace {

constexpr double PINS_ABOVE = 1.83, UNPINS_BELOW = 1.66;  // rad from straight ahead: past 105° and back within 95°
constexpr double BESIDE = engine::PI / 2.0;
constexpr double FROM_MIDDLE_PX = 128.0, FROM_EDGE_PX = 84.0, TO_HEAD_PX = 50.0;
constexpr double ABOVE_MIDDLE_PX = 10.0, BEHIND_PX = 70.0;  // at an edge: clear of the news below it

}  // namespace

void SafeArrow::point(const SafeArrowShown& now) {
  const double away = std::abs(engine::wrap_angle(now.angle));
  const bool was_pinned = _pinned;
  _pinned = _pinned ? away >= UNPINS_BELOW : away > PINS_ABOVE;
  if (!show(now) && _pinned != was_pinned) repaint();
}

SafeArrow::Spot SafeArrow::spot() const {
  const double angle = engine::wrap_angle(_shown.angle), away = std::abs(angle);
  const Vec2 middle = size() * 0.5f;
  if (!_pinned) {
    const Vec2 at = middle + pointing(angle) * static_cast<float>(FROM_MIDDLE_PX);
    return {{at.x, std::max<double>(at.y, _shown.top + TO_HEAD_PX)}, angle};
  }

  const bool right = angle >= 0.0;
  const double drawn = std::min(std::max(away, BESIDE), 1.5 * BESIDE), behind = std::max(away - BESIDE, 0.0) / BESIDE;
  Vec2 at(right ? size().x - FROM_EDGE_PX : FROM_EDGE_PX, middle.y - ABOVE_MIDDLE_PX + BEHIND_PX * behind);
  if (const auto& edges = _shown.edges) at = {right ? edges->right : edges->left, edges->y + 40.0 * behind};
  return {at, right ? drawn : -drawn};
}

engine::Rect SafeArrow::covered() const {
  constexpr float HALF = 44.0f, TO_WORDS = 78.0f;  // whatever way it points, and however it swells
  if (!visible()) return {};
  return engine::Rect{spot().at, Vec2(0.0f)}.grown({HALF, HALF, HALF, _pinned ? TO_WORDS : HALF});
}

void SafeArrow::draw(Canvas& canvas) {
  const Spot spot = this->spot();
  const double swell = 1.0 + (_shown.strong || _pinned ? 0.15 : 0.1) * _shown.pulse;
  const double length = (_pinned ? 76.0 : 72.0) * swell;
  const Vec2 pushed = spot.at + pointing(spot.angle) * static_cast<float>(7.0 * _shown.pulse);
  const auto shape = arrow(pushed, spot.angle, length, LONG_ARROW);
  draw_outline(canvas, shape, 9.0, ink(0.35));
  canvas.draw_colored_polygon(shape, _shown.color);
  draw_outline(canvas, shape, 3.5, ink(0.92));
  if (_pinned) {
    draw_centered(canvas, _kit, spot.at + Vec2(0.0, 0.5 * length + 20.0), _shown.words,
                  {.color = _shown.color, .outline = 5});
  }
}

}  // namespace kav
