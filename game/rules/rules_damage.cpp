// Hits, collisions, reloading, harpoon lines, and how fast a ship moves.

#include "engine/exact.h"
#include "game/rules/kav_rules.h"

namespace kav::Rules {
namespace {

double collision_share(const ShipState& s) {
  return 1.0 - PLATING_CUT[clamp_style(s.plating)] * COLLISION.plating_factor;
}

double speed_above_safe(double impact) { return std::max(0.0, impact - COLLISION.safe_speed); }

void count_down(double& seconds, double dt) { seconds = std::max(0.0, seconds - dt); }

}  // namespace

// --- damage ---------------------------------------------------------------------------------------

double cannon_damage(int level, const ShipState* target) {
  const double cut = target ? PLATING_CUT[clamp_style(target->plating)] : 0.0;
  return at_level(CANNON.damage, level) * (1.0 - cut);
}

DamageResult damage_ship(ShipState& s, double amount) {
  constexpr double LEAST_SHIELD = 0.01;  // less than this is no shield
  DamageResult hit;
  hit.old_shield = hit.new_shield = s.shield;
  s.last_hit_shield = s.last_hit_hull = 0.0;
  if (!is_afloat(s) || amount <= 0.0) return hit;

  hit.shield = std::min(s.shield, amount);
  hit.hull = std::min(s.hull_hp, amount - hit.shield);
  s.shield -= hit.shield;
  if (s.shield < LEAST_SHIELD) s.shield = 0.0;
  s.hull_hp -= hit.hull;
  mark_combat(s);

  hit.new_shield = s.shield;
  hit.broke = hit.shield > 0.0 && s.shield == 0.0;
  hit.sank = s.hull_hp <= 0.0;
  s.last_hit_shield = hit.shield;
  s.last_hit_hull = hit.hull;
  s.supply_stats.absorbed += hit.shield;
  s.supply_stats.cannon_hull += hit.hull;
  s.supply_stats.breaks += hit.broke;
  return hit;
}

double island_collision_damage(double impact, const ShipState* s) {
  return speed_above_safe(impact) * COLLISION.island_per_mps * (s ? collision_share(*s) : 1.0);
}

double ship_collision_damage(double impact, const ShipState& me, const ShipState& other) {
  const double ratio = engine::clamp(at_level(COLLISION.mass, other.level) / at_level(COLLISION.mass, me.level),
                                     COLLISION.mass_ratio_min, COLLISION.mass_ratio_max);
  return speed_above_safe(impact) * COLLISION.ship_per_mps * ratio * collision_share(me);
}

bool collision_hit(ShipState& s, double amount, bool mark) {
  if (!is_afloat(s) || amount <= 0.0) return false;
  s.hull_hp = std::max(0.0, s.hull_hp - amount);
  if (mark) mark_combat(s);
  return s.hull_hp <= 0.0;
}

// --- weapons --------------------------------------------------------------------------------------

void tick_timers(ShipState& s, double dt, bool cutting) {
  s.combat_timer += dt;
  count_down(s.harpoon_shot_timer, dt);
  if (cutting) return;  // nobody is left to reload
  for (auto* slots : {&s.cannons_port, &s.cannons_starboard, &s.harpoons}) {
    for (WeaponSlot& slot : *slots) count_down(slot.reload, dt);
  }
}

void mark_combat(ShipState& s) { s.combat_timer = 0.0; }

int loaded_cannons(const ShipState& s, Side side) {
  return static_cast<int>(
      std::ranges::count_if(s.cannons(side), [](const WeaponSlot& cannon) { return cannon.reload <= 0.0; }));
}

void start_cannon_reload(ShipState& s, Side side, std::size_t index) {
  s.cannons(side)[index].reload = CANNON.reload;
  mark_combat(s);
}

double cannon_ready_frac(const ShipState& s, Side side, std::size_t index) {
  return 1.0 - engine::clamp(s.cannons(side)[index].reload / CANNON.reload, 0.0, 1.0);
}

int next_harpoon(const ShipState& s, unsigned busy) {
  if (s.harpoon_shot_timer > 0.0) return -1;
  for (int i = 0; i < std::ssize(s.harpoons); ++i) {
    if (!(busy >> i & 1u) && s.harpoons[i].reload <= 0.0) return i;
  }
  return -1;
}

void start_harpoon_shot(ShipState& s, int launcher) {
  s.harpoon_shot_timer = harpoon().shot_interval;
  s.harpoons[launcher].reload = 0.0;  // it reloads once its harpoon has missed or its line is cut
  mark_combat(s);
}

void start_harpoon_reload(ShipState& s, int launcher) { s.harpoons[launcher].reload = harpoon().reload; }

// --- lines ----------------------------------------------------------------------------------------

double line_hp(int level) { return at_level(harpoon().line_hp, level); }
double cut_delay() { return harpoon().cut_delay_s; }

double reel_speed(std::span<const int> line_levels, bool victim_fleeing) {
  double total = 0.0, weight = 1.0;
  for (int level = MAX_LEVEL; level >= 1; --level) {  // the fastest line counts whole, each further one less
    for (auto lines = std::ranges::count(line_levels, level); lines > 0; --lines) {
      total += at_level(harpoon().reel, level) * weight;
      weight *= harpoon().reel_stack;
    }
  }
  return victim_fleeing ? total * harpoon().flee_factor : total;
}

bool is_fleeing(const engine::Vec2& victim_heading, const engine::Vec2& away, int throttle) {
  constexpr double NO_DIRECTION = 1e-6;  // squared length
  constexpr double ROUNDING = 1e-6;      // of directions in 32 bits, so that the edge of the arc counts
  if (throttle < harpoon().flee_min_throttle) return false;
  if (engine::length_squared(victim_heading) < NO_DIRECTION || engine::length_squared(away) < NO_DIRECTION)
    return false;
  const double off = std::abs(engine::exact::signed_angle(victim_heading, away));
  return off <= engine::radians(harpoon().flee_arc_deg) + ROUNDING;
}

double cut_rate(const ShipState& s) {
  double rate = 0.0;
  for (int who = CAPTAIN; who < std::ssize(s.crew); ++who) {
    const Fighter& f = fighter(s, who);
    if (f.hp > 0.0) rate += f.weapon == Weapon::SWORD ? harpoon().cut_sword : harpoon().cut_other;
  }
  return rate;
}

void apply_cut(std::span<double* const> line_hps, double rate, double dt) {
  double budget = rate * dt;
  while (budget > 0.0) {
    double* weakest = nullptr;
    for (double* hp : line_hps) {
      if (*hp > 0.0 && (!weakest || *hp < *weakest)) weakest = hp;
    }
    if (!weakest) return;
    const double cut = std::min(budget, *weakest);
    *weakest -= cut;
    budget -= cut;
  }
}

// --- movement -------------------------------------------------------------------------------------

double stage_speed(int level, int throttle) {
  const double full = caps(level).speed_full;
  switch (engine::clamp(throttle, SPEEDS.min_throttle, SPEEDS.max_throttle)) {
    case -1:
      return -SPEEDS.reverse;
    case 0:
      return SPEEDS.stop;
    case 1:
      return SPEEDS.slow;
    case 2:
      return SPEEDS.half * full / caps(1).speed_full;
    default:
      return full;
  }
}

double turn_rate(int level, double speed) {
  const ShipCaps ship = caps(level);
  const double fast = engine::clamp(engine::inverse_lerp(SPEEDS.slow, ship.speed_full, std::abs(speed)), 0.0, 1.0);
  return engine::lerp(ship.turn_slow, ship.turn_full, fast);
}

}  // namespace kav::Rules
