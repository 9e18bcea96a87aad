// Shots and lines of a replica, as its server tells of them.

#include "game/naval/kav_combat.h"
#include "game/naval/kav_sim.h"

namespace kav {
namespace {

constexpr float NORMAL_RISE = 0.35f;
constexpr double BALL_NEAR_M = 30.0;  // its end is told by a place that is rounded, and late

// Out of a hull that a shot has struck; of one that was never seen, upward.
engine::Vec3 normal_of(const Projectile& shot) {
  const engine::Vec2 back = engine::normalized(-engine::flat(shot.vel));
  return engine::normalized(engine::on_sea(back, NORMAL_RISE));
}

}  // namespace

void Combat::replica_tick(double dt) {
  for (const Landing& landing : _projectiles.fly(dt, nullptr)) {
    _events.splashed.emit({landing.projectile, engine::on_sea(engine::flat(landing.projectile.pos))});
  }
}

void Combat::net_spawn(SlotKey slot, const Projectile& projectile) {
  const Projectile* shot = _projectiles.net_launch(projectile);
  if (shot) _events.projectile_spawned.emit({*shot->owner, slot, *shot});
}

void Combat::net_hit(Hit hit) {
  const std::optional<Projectile> ball = _projectiles.take(hit.projectile);
  hit.normal = normal_of(ball.value_or(Projectile()));
  if (ball) hit.level = ball->level;
  hit.target.state.last_hit_shield = hit.shield;
  hit.target.state.last_hit_hull = hit.hull;
  _events.ship_hit.emit(hit);
}

void Combat::net_lobby_hit(Hit hit) {
  double nearest = BALL_NEAR_M;
  for (const Projectile& ball : projectiles()) {
    const double away = engine::distance(engine::flat(ball.pos), engine::flat(hit.pos));
    if (ball.owner != hit.attacker || away > nearest) continue;
    nearest = away;
    hit.projectile = ball.id;
  }
  const std::optional<Projectile> ball = _projectiles.take(hit.projectile);
  hit.normal = normal_of(ball.value_or(Projectile()));
  if (ball) hit.level = ball->level;
  _events.lobby_hit.emit(hit);
}

void Combat::net_attach(const HarpoonLine& line) {
  Ship &attacker = *line.attacker, &victim = *line.victim;
  _projectiles.remove_harpoon(attacker, line.launcher);
  const HarpoonLine* attached = _lines.net_attach(line, _sim.match_time());
  if (!attached) return;
  _events.harpooned.emit({.victim = victim,
                          .attacker = attacker,
                          .line = *attached,
                          .pos = victim.to_world(line.hit_local),
                          .normal = {0.0f, 1.0f, 0.0f}});
}

void Combat::net_cut_line(Ship& victim, Ship& attacker) {
  const std::optional<HarpoonLine> line = _lines.net_cut(victim, attacker);
  if (!line) return;
  _events.line_cut.emit(
      {.victim = victim, .attacker = attacker, .line = *line, .pos = victim.to_world(line->hit_local)});
}

void Combat::net_start_boarding(Ship& attacker, Ship& defender) {
  _lines.drop_lines_of(attacker);
  _lines.drop_lines_of(defender);
  _events.boarding_started.emit(attacker, defender);
}

void Combat::net_set_lines(std::span<const HarpoonLine> lines, std::span<const LinePair> pairs) {
  _lines.net_set_lines(lines, pairs, _sim.seats, _sim.match_time());
}

}  // namespace kav
