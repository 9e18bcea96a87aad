// What the storm asks of a captain. All of it is neutral in a match without one.
#pragma once

#include "game/bots/guild.h"

namespace kav::bots {

enum class Urgency { NONE, SOON, NOW };

double storm_share(const Guild& guild);   // of its whole time, 0 to 1
double storm_margin(const Guild& guild);  // metres to keep from the edge of the next circle
bool is_outside_next(const Guild& guild, const engine::Vec2& pos, double margin = 0.0);
double seconds_to_shelter(const Guild& guild,
                          const engine::Vec2& pos);                   // sailing into the next circle, margin included
double seconds_to_wall(const Guild& guild, const engine::Vec2& pos);  // until the wall is there; infinite: never
Urgency storm_urgency(const Guild& guild, const Brain& b);

}  // namespace kav::bots
