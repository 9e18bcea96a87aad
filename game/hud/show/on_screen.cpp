#include "game/hud/show/on_screen.h"

namespace kav {
namespace {

using engine::Rect, engine::Vec2, engine::Vec3;

struct Eye {
  Vec3 right, up;
  double half_height;  // of what it sees one metre ahead
};

Eye eye_of(const engine::CameraView& view) {
  const Vec3 right = engine::normalized(glm::cross(view.forward, view.up));
  return {right, glm::cross(right, view.forward), std::tan(engine::radians(view.fov_deg) / 2.0)};
}

Vec3 above(const HudBase& base, const Ship& ship, double height) {
  return engine::on_sea(base.camera.drawn(ship).pos, height);
}

}  // namespace

std::optional<Vec2> screen_of(const HudBase& base, const Vec3& point) {
  const engine::CameraView& view = base.view;
  const Eye eye = eye_of(view);
  const Vec3 way = point - view.pos - eye.right * view.shift.x - eye.up * view.shift.y;
  const float ahead = glm::dot(way, view.forward);
  if (ahead < view.near) return std::nullopt;
  const Vec2 canvas = base.root.size();
  const float scale = canvas.y * 0.5f / (ahead * static_cast<float>(eye.half_height));
  return canvas * 0.5f + Vec2(glm::dot(way, eye.right), -glm::dot(way, eye.up)) * scale;
}

std::optional<Vec2> screen_of(const HudBase& base, const Ship& ship, double height) {
  return screen_of(base, above(base, ship, height));
}

double name_height(const Ship& ship) { return ship.masthead() + 1.0; }

Rect ship_screen_box(const HudBase& base, const Ship& ship) {
  constexpr float LEAST_HALF_WIDTH = 10.0f, LEAST_HEIGHT = 16.0f;
  const double top = ship.masthead();
  const Vec3 middle = above(base, ship, 0.45 * top);
  const Vec3 end = middle + eye_of(base.view).right * static_cast<float>(ship.hull_length() / 2.0);
  const auto center = screen_of(base, middle), side = screen_of(base, end);
  const auto upper = screen_of(base, ship, top), lower = screen_of(base, ship, 0.0);
  if (!center || !side || !upper || !lower) return {};
  const float half_width = std::max(std::abs(side->x - center->x), LEAST_HALF_WIDTH);
  return {{center->x - half_width, upper->y}, {2.0f * half_width, std::max(lower->y - upper->y, LEAST_HEIGHT)}};
}

Ship* ship_at(const HudBase& base, const HudFrame& frame, const Vec2& point, double pad) {
  const Sim& sim = base.match.sim;
  Ship* best = nullptr;
  double least = engine::INF;
  const auto offer = [&](Ship& ship, const Rect& rect, double by) {
    const double away = engine::distance(rect.center(), point);
    if (!rect.has_area() || !rect.grown(by).contains(point) || away >= least) return;
    best = &ship;
    least = away;
  };
  for (Ship* const ship : sim.alive_ships()) {
    if (ship != sim.player()) offer(*ship, ship_screen_box(base, *ship), pad);
  }
  if (best) return best;
  for (const HudFrame::Plate& plate : frame.plates) {
    for (Ship* const ship : sim.alive_ships()) {
      if (ship == plate.ship) offer(*ship, plate.rect, pad / 2.0);
    }
  }
  return best;
}

const Rect* in_the_way(const HudFrame& frame, const Rect& rect, double gap) {
  const Rect kept_clear = rect.grown(gap);
  for (const Rect* const sight : {&frame.reticle, &frame.harpoon}) {
    if (sight->has_area() && kept_clear.overlaps(*sight)) return sight;
  }
  for (const HudFrame::Plate& plate : frame.plates) {
    if (kept_clear.overlaps(plate.rect)) return &plate.rect;
  }
  return nullptr;
}

float lift_clear(const HudFrame& frame, const Rect& rect, double gap) {
  constexpr float BEYOND = 0.5f;
  Rect raised = rect;
  while (const Rect* obstacle = in_the_way(frame, raised, gap)) {
    raised.pos.y = obstacle->pos.y - static_cast<float>(gap) - BEYOND - rect.size.y;
  }
  return rect.pos.y - raised.pos.y;
}

// The best place touches what keeps it from where it is wanted: above, below or beside it.
std::optional<Rect> nearest_free(const Rect& wanted, const Rect& room, std::span<const Rect> taken, float most) {
  constexpr float ASIDE = 3.0f, DOWN = 2.0f;
  constexpr double ROUNDING = 0.1;  // px, by which neighbours may overlap
  std::optional<Rect> best;
  const auto try_column = [&](float x) {
    const float aside = ASIDE * std::abs(x - wanted.pos.x);
    const auto try_at = [&](float y) {
      const float down = y - wanted.pos.y, cost = aside + std::max(DOWN * down, -down);
      if (cost >= most) return;
      const Rect place{{x, y}, wanted.size}, inner = place.grown(-ROUNDING);
      if (!room.contains(inner.pos) || !room.contains(inner.end())) return;
      const auto covers = [&](const Rect& other) { return other.overlaps(inner); };
      if (std::ranges::any_of(taken, covers)) return;
      best = place;
      most = cost;
    };
    if (aside >= most) return;
    try_at(wanted.pos.y);
    for (const Rect& other : taken) {
      try_at(other.pos.y - wanted.size.y);
      try_at(other.end().y);
    }
  };
  try_column(wanted.pos.x);
  for (const Rect& other : taken) {
    try_column(other.pos.x - wanted.size.x);
    try_column(other.end().x);
  }
  return best;
}

}  // namespace kav
