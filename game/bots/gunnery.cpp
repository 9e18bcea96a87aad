/*
 * Places the ship for its broadsides and decides when and at whom to fire. The sailing part turns
 * the better side to the enemy and gives the helm a point one leg ahead, renewed at each call. The
 * firing part takes its enemy from the brain's activity, target and attacker, and holds back while
 * a supply is nearly used up. The readiness questions look at target and attacker alike, whatever
 * the activity.
 */
#include "game/bots/gunnery.h"

#include "engine/exact.h"
#include "game/rules/kav_rules.h"

namespace kav::bots {

using engine::Vec2;

namespace {

// The side to show: the one with more loaded cannons, else with more cannons.
Side best_side(const ShipState& s) {
  const int port = Rules::loaded_cannons(s, Side::PORT), starboard = Rules::loaded_cannons(s, Side::STARBOARD);
  if (port != starboard) return port > starboard ? Side::PORT : Side::STARBOARD;
  return s.cannons_port.size() >= s.cannons_starboard.size() ? Side::PORT : Side::STARBOARD;
}

// The heading that has a direction square abeam.
Vec2 beam_course(Side side, const Vec2& direction) {
  return side == Side::PORT ? Vec2{-direction.y, direction.x} : Vec2{direction.y, -direction.x};
}

using Enemies = engine::FixedList<Ship*, 2>;

// Target and attacker may be the same ship, which then stands here twice; the callers only seek a
// match or a minimum, so that does no harm.
Enemies enemies_in_range(const Brain& b) {
  Enemies enemies;
  for (Ship* ship : {b.target, b.attacker}) {
    if (ship && ship->afloat() && in_cannon_range(b.ship, *ship)) enemies.push_back(ship);
  }
  return enemies;
}

double seconds_to_reload(const ShipState& s, Side side) {
  // Stays infinite for a side without cannons.
  double least = engine::INF;
  for (const WeaponSlot& cannon : s.cannons(side)) least = std::min(least, cannon.reload);
  return least;
}

}  // namespace

// --- where to lie ---------------------------------------------------------------------------------------

void Gunnery::circle(Brain& b, const Ship& target, const Range& ring) {
  const Tuning::Broadside& tuning = _guild.tuning.broadside;
  const Vec2 pos = b.ship.pos2();
  const double distance = engine::distance(target.pos2(), pos);
  // On top of the target there is no direction to steer by.
  if (distance < 0.01) return;
  const Vec2 to_target = engine::normalized(target.pos2() - pos);

  const auto [near, far] = ring;
  // Bends the circling course inward when too far out and outward when too near. For a ring of 100
  // to 200 m the bend is 0 at 150, half at 200 and full from 250 on. The ring's far edge must lie
  // beyond its near one, or this divides by zero.
  double bend = engine::clamp((distance - (near + far) / 2.0) / (far - near), -1.0, 1.0) * tuning.bend_deg;
  if (distance > far + tuning.chase_m) bend = tuning.chase_deg;
  const double angle = engine::radians(bend);
  // Cosine keeps the target abeam, sine closes in on it; a negative angle opens the distance.
  Vec2 course = beam_course(best_side(b.ship.state), to_target) * static_cast<float>(engine::exact::cos(angle)) +
                to_target * static_cast<float>(engine::exact::sin(angle));
  // In the final hunt the fight may go on in the storm, but the circle is drawn toward shelter
  // meanwhile.
  if (b.licence.final_hunt && _guild.storm.is_inside_storm(pos)) {
    const Vec2 inward = engine::normalized(_guild.storm.safe_center() - pos);
    course = engine::normalized(course + inward * static_cast<float>(tuning.final_pull));
  }
  _helm.sail_to(b, pos + course * static_cast<float>(tuning.leg_m), distance < far + 60.0 ? 2 : 3);
}

void Gunnery::lie_abeam(Brain& b, const Ship& target) {
  const Vec2 to_target = engine::normalized(target.pos2() - b.ship.pos2());
  const Vec2 course = beam_course(best_side(b.ship.state), to_target);
  _helm.sail_to(b, b.ship.pos2() + course * static_cast<float>(_guild.tuning.broadside.leg_m), 1);
}

// --- firing ---------------------------------------------------------------------------------------------

void Gunnery::fire(const Brain& b) {
  if (Ship* enemy = enemy_to_fire_at(b)) fire_at(b, *enemy);
}

Ship* Gunnery::enemy_to_fire_at(const Brain& b) const {
  const bool fights = b.activity == Activity::HUNT || b.activity == Activity::REEL || b.activity == Activity::HARPOONED;
  // A fighting captain shoots at his target first; once it is gone, or while he does something
  // else, only at an attacker he is answering.
  Ship* enemy = fights && b.target && b.target->afloat() ? b.target : answered_attacker(_guild, b);
  // A passive captain spares even his target unless it attacked him last.
  return b.character.passive && enemy != b.attacker ? nullptr : enemy;
}

void Gunnery::fire_at(const Brain& b, Ship& enemy) {
  if (!in_cannon_range(b.ship, enemy) || saves_shot(b)) return;
  for (const Side side : {Side::PORT, Side::STARBOARD}) {
    // Nothing fired from this side, so the other gets its try; at most one broadside leaves per
    // call.
    if (_guild.combat.fire_broadside(b.ship, side, enemy.position(), &enemy) == 0) continue;
    ++_guild.counts.broadsides;
    return;
  }
}

// A shot breaks off the use of a supply: not when that is nearly done, unless the captain thought himself safe.
bool Gunnery::saves_shot(const Brain& b) const {
  const ShipState& s = b.ship.state;
  // With 2 s as the limit, a supply with 1 s left holds the fire and one with 3 s left does not.
  if (!s.use_kind || s.use_s - s.use_t > _guild.tuning.supplies.hold_fire_s) return false;
  // Started in calm and hit since: the supply is given up for the shot after all.
  return !(b.use_was_calm && b.hit_at > b.use_at);
}

// --- readiness ------------------------------------------------------------------------------------------

bool Gunnery::has_enemy_in_range(const Brain& b) const { return !enemies_in_range(b).empty(); }

bool Gunnery::can_fire_now(const Brain& b) const {
  for (const Ship* enemy : enemies_in_range(b)) {
    for (const Side side : {Side::PORT, Side::STARBOARD}) {
      if (_guild.combat.can_fire(b.ship, side, enemy->pos2())) return true;
    }
  }
  return false;
}

double Gunnery::seconds_to_broadside(const Brain& b) const {
  const double port = seconds_to_reload(b.ship.state, Side::PORT);
  const double starboard = seconds_to_reload(b.ship.state, Side::STARBOARD);
  const double arc = engine::exact::cos(engine::radians(CANNON.beam_arc_deg));
  const Enemies enemies = enemies_in_range(b);
  bool bears = false;
  double ready = engine::INF;
  for (const Ship* enemy : enemies) {
    // Cosine of the angle off the port beam: near 1 to port, near -1 to starboard, near 0 ahead or
    // astern.
    const double off = glm::dot(b.ship.port_beam(), engine::normalized(enemy->pos2() - b.ship.pos2()));
    // Neither side bears: with an arc of 45 degrees the limit is about 0.71, and an enemy 60
    // degrees off the beam gives 0.5.
    if (std::abs(off) < arc) continue;
    bears = true;
    ready = std::min(ready, off > 0.0 ? port : starboard);
  }
  // If enemies are in range but none bears, the sooner side counts, as if the ship had turned.
  // With nobody in range the answer is infinite.
  return bears || enemies.empty() ? ready : std::min(port, starboard);
}

}  // namespace kav::bots
