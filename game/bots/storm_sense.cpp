#include "game/bots/storm_sense.h"

namespace kav::bots {

namespace {

constexpr double UNKNOWN_SHRINK_S = 60.0;  // of a storm that the mode doesn't list

double shrink_s(const Sea& sea) {
  const std::vector<StormPhase>& phases = sea.sim.mode_cfg().phases;
  const std::size_t phase = static_cast<std::size_t>(sea.storm.phase());
  return phase < phases.size() ? phases[phase].shrink : UNKNOWN_SHRINK_S;
}

// How much of the way from the safe circle to the next one the wall makes before it reaches a place between them.
double share_of_way(const Storm& storm, const engine::Vec2& pos) {
  const engine::Vec2 out = pos - storm.safe_center(), shift = storm.next_center() - storm.safe_center();
  const double radius = storm.safe_radius(), closing = radius - storm.next_radius();
  // |out − shift·s| = radius − closing·s, solved for s.
  const double a = engine::length_squared(shift) - closing * closing;
  const double b = 2.0 * (radius * closing - glm::dot(out, shift));
  const double c = engine::length_squared(out) - radius * radius;
  return -2.0 * c / (b + std::sqrt(std::max(0.0, b * b - 4.0 * a * c)));
}

}  // namespace

double storm_share(const Sea& sea) {
  return sea.storm_s > 0.0 ? std::min(1.0, sea.storm.elapsed() / sea.storm_s) : 0.0;
}

double storm_margin(const Sea& sea) {
  if (!sea.storm.enabled()) return 0.0;
  const std::size_t last = BOT.storm_margin.size() - 1;
  return BOT.storm_margin[std::min(last, static_cast<std::size_t>(sea.storm.phase()))];
}

bool is_outside_next(const Sea& sea, const engine::Vec2& pos, double margin) {
  return sea.storm.enabled() && engine::distance(pos, sea.storm.next_center()) > sea.storm.next_radius() - margin;
}

double seconds_to_shelter(const Sea& sea, const engine::Vec2& pos) {
  if (!sea.storm.enabled()) return 0.0;
  const double safe = std::max(0.0, sea.storm.next_radius() - storm_margin(sea));
  return std::max(0.0, engine::distance(pos, sea.storm.next_center()) - safe) / sea.tuning.storm.cruise_mps;
}

double seconds_to_wall(const Sea& sea, const engine::Vec2& pos) {
  const Storm& storm = sea.storm;
  if (!is_outside_next(sea, pos)) return engine::INF;
  if (storm.distance_to_wall(pos) <= 0.0) return 0.0;
  const double left = storm.seconds_to_next();
  return storm.is_shrinking() ? left * share_of_way(storm, pos) : left + shrink_s(sea) * share_of_way(storm, pos);
}

Urgency storm_urgency(const Sea& sea, const Brain& b) {
  const engine::Vec2& pos = b.ship.pos2();
  if (sea.storm.is_inside_storm(pos)) return Urgency::NOW;
  const double way = seconds_to_shelter(sea, pos);
  if (way <= 0.0) return Urgency::NONE;

  const Range& early = sea.tuning.storm.early_by_greed;
  const double spare = seconds_to_wall(sea, pos) - way;
  if (spare < sea.tuning.storm.urgent_s) return Urgency::NOW;
  return spare < BOT.rotate_early_s * engine::lerp(early[0], early[1], b.character.greed) ? Urgency::SOON
                                                                                          : Urgency::NONE;
}

}  // namespace kav::bots
