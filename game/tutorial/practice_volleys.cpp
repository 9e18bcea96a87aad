#include "game/tutorial/practice_volleys.h"

namespace kav {

namespace {

constexpr double CLOCK_SLACK = 1e-6;  // s; so that a sum of steps reaches the time it should
constexpr double LEAST_DAMAGE = 0.5;
constexpr double LEAST_SHIELD = 1.0;

}  // namespace

PracticeVolleys::PracticeVolleys(Match& match, Instructor& instructor)
    : _sim(match.sim), _combat(match.combat), _instructor(instructor), _player(*match.sim.player()) {}

void PracticeVolleys::go_on(Phase phase) {
  _phase = phase;
  _since = _sim.match_time();
}

void PracticeVolleys::end() {
  _phase = Phase::OFF;
  _blows.clear();
}

PracticeVolleys::News PracticeVolleys::tick(bool has_supplies) {
  let_blows_fall();
  const auto& rules = TUTORIAL.volley;
  const double waited = _sim.match_time() - _since + CLOCK_SLACK;
  switch (_phase) {
    case Phase::READY:
      return has_supplies && waited >= rules.min_after_begin_s ? warn() : News::NONE;
    case Phase::WARNED:
      return waited >= rules.delay_s ? fire_at_hull() : News::NONE;
    case Phase::FIRED:
      if (_blows.empty() && _player.state.shield >= LEAST_SHIELD) go_on(Phase::SHIELD_UP);
      return News::NONE;
    case Phase::SHIELD_UP:
      return waited >= rules.shield_delay_s ? fire_at_shield() : News::NONE;
    case Phase::OFF:
    case Phase::OVER:
      break;
  }
  return News::NONE;
}

// That leaves half the hull. A shield is used up and saves a part of it.
double PracticeVolleys::hull_damage() const {
  const auto& rules = TUTORIAL.volley;
  const ShipState& s = _player.state;
  const double saved = std::min(s.shield, rules.shield_save_max * s.hull_max);
  return s.shield + std::max(0.0, s.hull_hp - rules.hull_frac_after * s.hull_max - saved);
}

PracticeVolleys::News PracticeVolleys::warn() {
  if (hull_damage() <= LEAST_DAMAGE) {  // he has enough to repair
    go_on(Phase::FIRED);
    return News::NONE;
  }
  _instructor.lie_alongside(TUTORIAL.volley.side_m);
  go_on(Phase::WARNED);
  return News::SOON;
}

PracticeVolleys::News PracticeVolleys::fire_at_hull() {
  go_on(Phase::FIRED);
  fire(TUTORIAL.volley.shots, hull_damage());
  return News::FIRED;
}

PracticeVolleys::News PracticeVolleys::fire_at_shield() {
  const auto& rules = TUTORIAL.volley;
  if (_player.state.shield < LEAST_SHIELD) {  // gone again
    go_on(Phase::FIRED);
    return News::NONE;
  }
  go_on(Phase::OVER);
  fire(rules.shield_shots, rules.shield_frac * _player.state.shield);
  return News::FIRED;
}

void PracticeVolleys::fire(int shots, double damage) {
  for (int i = 0; i < shots; ++i) _blows.push_back({_sim.match_time() + TUTORIAL.volley.gap_s * i, damage / shots});
}

void PracticeVolleys::let_blows_fall() {
  const double now = _sim.match_time() + CLOCK_SLACK;
  for (Blow& blow : _blows) {
    if (blow.heard || now < blow.fired_at) continue;
    blow.heard = true;
    _combat.fire_blank(_instructor.ship, _instructor.facing_side());
  }
  while (!_blows.empty() && now >= _blows[0].fired_at + TUTORIAL.volley.flight_s) {
    const double damage = _blows[0].damage;
    _blows.remove(0);
    _combat.hit(_player, _instructor.ship, _phase == Phase::OVER ? std::min(damage, _player.state.shield) : damage);
  }
}

}  // namespace kav
