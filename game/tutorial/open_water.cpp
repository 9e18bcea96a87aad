#include "game/tutorial/open_water.h"

#include "engine/exact.h"

namespace kav {

using engine::Vec2;
namespace exact = engine::exact;

namespace {

constexpr double FROM_RIM_M = 60.0;
constexpr double FROM_SHIPS_M = 25.0;
constexpr double SIGHT_STEP_M = 8.0;

constexpr std::array NEARLY{1.0, 0.85, 1.15, 0.7, 1.3};  // shares of a distance, the best first
constexpr int TURNS = 6;                                 // to each side
constexpr double TURN_DEG = 12.0;

constexpr double TARGET_CLEAR_M = 30.0;  // of islands, where a target can't have its best place

Vec2 along(const Vec2& way, double distance) { return way * static_cast<float>(distance); }

}  // namespace

double eye_behind(int level) {
  const auto length = [](int of) { return SHIP_LEVELS[static_cast<std::size_t>(of)].length; };
  return CAMERA.behind * length(level) / length(1);
}

Vec2 beside(const Ship& ship, double to_starboard, double astern) {
  return ship.pos2() + along(ship.beam(Side::STARBOARD), to_starboard) - along(ship.heading(), astern);
}

bool OpenWater::is_open(const Vec2& pos, double clear, const Ship* mover) const {
  if (engine::distance(pos, Vec2(0.0f)) > _world.radius() - FROM_RIM_M) return false;
  if (_world.collide_circle(pos, clear) != Vec2(0.0f)) return false;
  return std::ranges::none_of(_sim.alive_ships(), [&](const Ship* ship) {
    return ship != mover && engine::distance(ship->pos2(), pos) <= FROM_SHIPS_M;
  });
}

bool OpenWater::is_in_sight(const Vec2& from, const Vec2& to) const {
  const int steps = static_cast<int>(std::ceil(engine::distance(from, to) / SIGHT_STEP_M));
  for (int i = 1; i < steps; ++i) {
    const Vec2 pos = from + (to - from) * (static_cast<float>(i) / static_cast<float>(steps));
    if (_world.island_at(pos, TUTORIAL.cannons.los_clear_m) >= 0) return false;
  }
  return true;
}

Vec2 OpenWater::spot(const Vec2& from, const Vec2& way, double distance, double clear, const Ship* mover) const {
  for (const double share : NEARLY) {
    for (int turn = 0; turn <= 2 * TURNS; ++turn) {  // straight, then ever farther to either side
      const double angle = (turn % 2 == 1 ? 1.0 : -1.0) * TURN_DEG * ((turn + 1) / 2);
      const Vec2 pos = from + along(exact::turned(way, engine::radians(angle)), share * distance);
      if (is_open(pos, clear, mover) && is_in_sight(from, pos)) return pos;
    }
  }
  return from + along(way, distance);
}

Vec2 OpenWater::target_spot(const Ship& gunner, Side side, const Ship& target) const {
  const auto& rules = TUTORIAL.cannons;
  const Side other = side == Side::PORT ? Side::STARBOARD : Side::PORT;
  if (const auto pos = search_arc(gunner, side, rules.dist_m, target)) return *pos;
  if (const auto pos = search_arc(gunner, side, rules.far_m, target)) return *pos;
  if (const auto pos = search_arc(gunner, other, rules.dist_m, target)) return *pos;
  return spot(beside(gunner, 0.0, -rules.ahead_m), gunner.beam(side), rules.beam_m, TARGET_CLEAR_M, &target);
}

std::optional<Vec2> OpenWater::search_arc(const Ship& gunner, Side side, std::span<const double> distances,
                                          const Ship& target) const {
  const auto& rules = TUTORIAL.cannons;
  const Vec2 eye = beside(gunner, 0.0, eye_behind(gunner.level()));
  const bool sees = _world.island_at(eye) < 0;
  const auto serves = [&](const Vec2& pos) {
    if (!is_open(pos, rules.clear_m, &target) || !is_in_sight(gunner.pos2(), pos)) return false;
    if (sees && !is_in_sight(eye, pos)) return false;
    return std::ranges::none_of(_sim.alive_ships(), [&](const Ship* ship) {
      return ship != &target && engine::distance(ship->pos2(), pos) <= rules.gap_m;
    });
  };

  std::optional<Vec2> best;
  double best_view = engine::INF;
  for (double off_bow = rules.bow_deg; off_bow <= rules.max_deg; off_bow += rules.step_deg) {
    const double turn = engine::radians(side == Side::STARBOARD ? off_bow : -off_bow);
    for (const double distance : distances) {
      const Vec2 pos = gunner.pos2() + along(exact::turned(gunner.heading(), turn), distance);
      const double view = std::abs(exact::signed_angle(gunner.heading(), pos - eye));
      if (view >= best_view || !serves(pos)) continue;
      best = pos;
      best_view = view;
      if (view <= engine::radians(rules.view_max_deg)) return best;
    }
  }
  return best;
}

}  // namespace kav
