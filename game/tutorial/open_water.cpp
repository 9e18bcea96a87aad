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
constexpr double TURN_DEG = 12.0;
constexpr int SMALL_TURN = 12, HALF_TURN = 30;  // tries, to both sides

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
    for (int turn = 0; turn <= SMALL_TURN; ++turn) {
      const Vec2 pos = from + along(exact::turned(way, swing(turn, engine::radians(TURN_DEG))), share * distance);
      if (is_open(pos, clear, mover) && is_in_sight(from, pos)) return pos;
    }
  }
  return from + along(way, distance);
}

OpenWater::Targets OpenWater::targets_beside(const Ship& gunner) const {
  for (int turn = 0; turn <= HALF_TURN; ++turn) {
    const Vec2 heading = exact::turned(gunner.heading(), swing(turn, engine::radians(TURN_DEG)));
    const auto port = search_arc(gunner, heading, Side::PORT), starboard = search_arc(gunner, heading, Side::STARBOARD);
    if (port && starboard) return {*port, *starboard};
  }
  const auto& rules = TUTORIAL.cannons;
  return {beside(gunner, -rules.beam_m, -rules.ahead_m), beside(gunner, rules.beam_m, -rules.ahead_m)};
}

std::optional<Vec2> OpenWater::search_arc(const Ship& gunner, const Vec2& heading, Side side) const {
  const auto& rules = TUTORIAL.cannons;
  const Vec2 from = gunner.pos2(), eye = from - along(heading, eye_behind(gunner.level()));
  const bool sees = _world.island_at(eye) < 0;
  const auto serves = [&](const Vec2& pos) {
    if (!is_open(pos, rules.clear_m) || !is_in_sight(from, pos)) return false;
    if (sees && !is_in_sight(eye, pos)) return false;
    return std::ranges::none_of(_sim.alive_ships(),
                                [&](const Ship* ship) { return engine::distance(ship->pos2(), pos) <= rules.gap_m; });
  };

  std::optional<Vec2> best;
  double best_view = engine::INF;
  for (double off_bow = rules.bow_deg; off_bow <= rules.max_deg; off_bow += rules.step_deg) {
    const double turn = engine::radians(side == Side::STARBOARD ? off_bow : -off_bow);
    for (const double distance : rules.dist_m) {
      const Vec2 pos = from + along(exact::turned(heading, turn), distance);
      const double view = std::abs(exact::signed_angle(heading, pos - eye));
      if (view >= best_view || !serves(pos)) continue;
      best = pos;
      best_view = view;
      if (view <= engine::radians(rules.view_max_deg)) return best;
    }
  }
  return best;
}

}  // namespace kav
