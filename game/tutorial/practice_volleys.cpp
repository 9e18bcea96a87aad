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

void PracticeVolleys::begin() {
  _shield_tried = false;
  go_on(Phase::READY);
}

void PracticeVolleys::end() {
  _phase = Phase::OFF;
  _blows.clear();
}

bool PracticeVolleys::has_shield() const { return _player.state.shield >= LEAST_SHIELD; }

bool PracticeVolleys::is_raising_shield() const {
  const std::optional<Supply> used = _player.state.use_kind;
  return used && SUPPLIES[*used].action == SupplyAction::SHIELD;
}

bool PracticeVolleys::tick(bool has_supplies) {
  let_blows_fall();
  const auto& rules = TUTORIAL.volley;
  const double waited = _sim.match_time() - _since + CLOCK_SLACK;
  switch (_phase) {
    case Phase::READY:
      return has_supplies && waited >= rules.min_after_begin_s && warn();
    case Phase::WARNED:
      if (waited < rules.delay_s || is_raising_shield()) break;
      if (has_shield() && !_shield_tried) {  // who has heeded the warning sees first what that was worth
        fire_at_shield();
        return warn();
      }
      fire_at_hull();
      break;
    case Phase::HULL_HIT:
      if (_blows.empty() && has_shield() && !_shield_tried) go_on(Phase::SHIELD_UP);
      break;
    case Phase::SHIELD_UP:
      if (waited >= rules.shield_delay_s) fire_at_shield();
      break;
    case Phase::OFF:
      break;
  }
  return false;
}

// That leaves half the hull. A shield is used up and saves a part of it.
double PracticeVolleys::hull_damage() const {
  const auto& rules = TUTORIAL.volley;
  const ShipState& s = _player.state;
  const double saved = std::min(s.shield, rules.shield_save_max * s.hull_max);
  return s.shield + std::max(0.0, s.hull_hp - rules.hull_frac_after * s.hull_max - saved);
}

bool PracticeVolleys::warn() {
  if (hull_damage() <= LEAST_DAMAGE) return go_on(Phase::HULL_HIT), false;  // he has enough to repair
  go_on(Phase::WARNED);
  _instructor.lie_alongside(TUTORIAL.volley.side_m);
  return true;
}

void PracticeVolleys::fire_at_hull() {
  go_on(Phase::HULL_HIT);
  fire(TUTORIAL.volley.shots, hull_damage(), false);
}

void PracticeVolleys::fire_at_shield() {
  const auto& rules = TUTORIAL.volley;
  go_on(Phase::HULL_HIT);
  if (!has_shield()) return;  // gone again
  _shield_tried = true;
  fire(rules.shield_shots, rules.shield_frac * _player.state.shield, true);
}

void PracticeVolleys::fire(int shots, double damage, bool spares_hull) {
  for (int i = 0; i < shots; ++i) {
    _blows.push_back({_sim.match_time() + TUTORIAL.volley.gap_s * i, damage / shots, spares_hull});
  }
}

void PracticeVolleys::let_blows_fall() {
  const double now = _sim.match_time() + CLOCK_SLACK;
  for (Blow& blow : _blows) {
    if (blow.heard || now < blow.fired_at) continue;
    blow.heard = true;
    _combat.fire_blank(_instructor.ship, _instructor.facing_side());
  }
  while (!_blows.empty() && now >= _blows[0].fired_at + TUTORIAL.volley.flight_s) {
    const Blow blow = _blows[0];
    _blows.remove(0);
    _combat.hit(_player, _instructor.ship,
                blow.spares_hull ? std::min(blow.damage, _player.state.shield) : blow.damage);
  }
}

}  // namespace kav
