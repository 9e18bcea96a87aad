/*
 * Turns the state of the storm into distances and times that a captain can plan with.
 * storm_urgency puts them together: the time until the wall reaches him, less the time he needs to
 * get into the next circle, is what he has to spare. The licence and the choice of loot use the
 * single parts.
 */
#include "game/bots/storm_sense.h"

namespace kav::bots {

namespace {

constexpr double UNKNOWN_SHRINK_S = 60.0;  // of a storm that the mode doesn't list

double shrink_s(const Guild& guild) {
  const auto& phases = guild.sim.mode_cfg().phases;
  const std::size_t phase = static_cast<std::size_t>(guild.storm.phase());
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
  // This form of the solution also holds when a is 0, where the usual one would divide by 0. For
  // two circles with the same centre and radii of 500 and 300 m, a place 400 m out gives 180000 /
  // (200000 + 160000) = 0.5.
  return -2.0 * c / (b + std::sqrt(std::max(0.0, b * b - 4.0 * a * c)));
}

}  // namespace

double storm_share(const Guild& guild) {
  return guild.storm_s > 0.0 ? std::min(1.0, guild.storm.elapsed() / guild.storm_s) : 0.0;
}

double storm_margin(const Guild& guild) {
  if (!guild.storm.enabled()) return 0.0;
  const std::size_t last = BOT.storm_margin.size() - 1;
  // Phases beyond the list keep its last margin.
  return BOT.storm_margin[std::min(last, static_cast<std::size_t>(guild.storm.phase()))];
}

bool is_outside_next(const Guild& guild, const engine::Vec2& pos, double margin) {
  return guild.storm.enabled() && engine::distance(pos, guild.storm.next_center()) > guild.storm.next_radius() - margin;
}

double seconds_to_shelter(const Guild& guild, const engine::Vec2& pos) {
  if (!guild.storm.enabled()) return 0.0;
  const double safe = std::max(0.0, guild.storm.next_radius() - storm_margin(guild));
  return std::max(0.0, engine::distance(pos, guild.storm.next_center()) - safe) / guild.tuning.storm.cruise_mps;
}

double seconds_to_wall(const Guild& guild, const engine::Vec2& pos) {
  const Storm& storm = guild.storm;
  if (!is_outside_next(guild, pos)) return engine::INF;
  if (storm.distance_to_wall(pos) <= 0.0) return 0.0;
  const double left = storm.seconds_to_next();
  // With 30 s until the wall moves, 60 s of shrinking and the place half way, it takes 30 + 60 *
  // 0.5 = 60 s.
  return storm.is_shrinking() ? left * share_of_way(storm, pos) : left + shrink_s(guild) * share_of_way(storm, pos);
}

Urgency storm_urgency(const Guild& guild, const Brain& b) {
  const engine::Vec2& pos = b.ship.pos2();
  if (guild.storm.is_inside_storm(pos)) return Urgency::NOW;
  const double way = seconds_to_shelter(guild, pos);
  if (way <= 0.0) return Urgency::NONE;

  const Range& early = guild.tuning.storm.early_by_greed;
  // Infinite between the edge of the next circle and its margin, where the wall doesn't come; that
  // ends in NONE although he still has some way to go.
  const double spare = seconds_to_wall(guild, pos) - way;
  if (spare < guild.tuning.storm.urgent_s) return Urgency::NOW;
  return spare < BOT.rotate_early_s * engine::lerp(early[0], early[1], b.character.greed) ? Urgency::SOON
                                                                                          : Urgency::NONE;
}

}  // namespace kav::bots
