#include "game/controls/show/aim.h"

namespace kav {
namespace {

constexpr double HULL_PAD_M = 4.0;       // a ship's outline is counted as so much larger
constexpr double AIM_POINT_R = 28.0;     // m around the aim point in which a ship is meant, too
constexpr float MIDDLE_M = 3.0f;         // of a hull, above the sea
constexpr double NEARER_FIRST = 0.0001;  // for each metre, so that of two ships alike in sight the nearer one wins

// 0 in the middle of the view; from 1 on the ship isn't meant.
double off_sight(const Ship& ship, const engine::CameraView& view, const engine::Vec2& aim_point) {
  const engine::Vec3 way = ship.position() + engine::Vec3(0.0f, MIDDLE_M, 0.0f) - view.pos;
  const float along = glm::dot(way, view.forward);
  if (along <= 0.0f || glm::length(way) < 1.0f) return engine::INF;
  const double from_sight = glm::length(way - view.forward * along) / (ship.radius() + HULL_PAD_M);
  const double from_point = engine::distance(ship.pos2(), aim_point) / AIM_POINT_R;
  const double off = std::min(from_sight, from_point);
  return off < 1.0 ? off + NEARER_FIRST * glm::length(way) : engine::INF;
}

}  // namespace

Ship* ship_in_sight(const Sim& sim, const Ship& own, const engine::CameraView& view, const engine::Vec2& aim_point,
                    double range) {
  Ship* best = nullptr;
  double least = engine::INF;
  for (Ship* ship : sim.alive_ships()) {
    if (ship == &own || engine::distance(ship->pos2(), own.pos2()) > range) continue;
    const double off = off_sight(*ship, view, aim_point);
    if (off >= least) continue;
    best = ship;
    least = off;
  }
  return best;
}

}  // namespace kav
