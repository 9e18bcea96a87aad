// What a captain reckons before a fight.
#pragma once

#include "game/rules/ship_state.h"

namespace kav::bots {

constexpr double HIT_SHARE = 0.6;  // of the shots at sea

double damage_rate(const ShipState& own, const ShipState& target);  // of the stronger side's guns, per second
double seconds_to_sink(const ShipState& own, const ShipState& target);
double chance_on_deck(const ShipState& own, const ShipState& enemy);  // to win a boarding, 0 to 1
// Whether the own crew outmatches the enemy's by a factor. A crew always outmatches a captain alone.
bool outmatches(const ShipState& own, const ShipState& enemy, double factor);
int best_cannon(const ShipState& s);  // its level, 0 without cannons

}  // namespace kav::bots
