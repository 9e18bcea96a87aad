/*
 * Reckons a fight from two ship states alone, without position or aim. The guns give a rate of
 * damage and from it a time to sink; the crews give a ratio of deck power and from it a chance or
 * a yes or no. A side that loses unfought is settled before the ratio is looked at.
 */
#include "game/bots/estimates.h"

#include "game/rules/kav_rules.h"

namespace kav::bots {

namespace {

double deck_ratio(const ShipState& own, const ShipState& enemy) {
  // The floor of 1 keeps an enemy without deck power from dividing by zero.
  return Rules::deck_power(own) / std::max(1.0, Rules::deck_power(enemy));
}

}  // namespace

double damage_rate(const ShipState& own, const ShipState& target) {
  const auto salvo = [&](std::span<const WeaponSlot> cannons) {
    double damage = 0.0;
    for (const WeaponSlot& cannon : cannons) damage += Rules::cannon_damage(cannon.level, &target);
    return damage;
  };
  return HIT_SHARE * std::max(salvo(own.cannons_port), salvo(own.cannons_starboard)) / CANNON.reload;
}

double seconds_to_sink(const ShipState& own, const ShipState& target) {
  // Without cannons the floor gives a very long but finite time: 100 points take 10000 s.
  return (target.hull_hp + target.shield) / std::max(0.01, damage_rate(own, target));
}

double chance_on_deck(const ShipState& own, const ShipState& enemy) {
  if (Rules::loses_unfought(own, enemy)) return 0.0;
  if (Rules::loses_unfought(enemy, own)) return 1.0;
  // The fourth power makes small advantages tell: equal crews give 0.5, a ratio of 1.5 about 0.84,
  // and 2 about 0.94.
  const double ratio = deck_ratio(own, enemy), steep = ratio * ratio * ratio * ratio;
  return steep / (1.0 + steep);
}

bool outmatches(const ShipState& own, const ShipState& enemy, double factor) {
  if (Rules::loses_unfought(own, enemy)) return false;
  return Rules::loses_unfought(enemy, own) || deck_ratio(own, enemy) >= factor;
}

int best_cannon(const ShipState& s) {
  int best = 0;
  for (const auto* cannons : {&s.cannons_port, &s.cannons_starboard}) {
    for (const WeaponSlot& cannon : *cannons) best = std::max(best, cannon.level);
  }
  return best;
}

}  // namespace kav::bots
