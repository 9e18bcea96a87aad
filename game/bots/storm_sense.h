// What the storm asks of a captain. All of it is neutral in a match without one.
#pragma once

#include "game/bots/sea.h"

namespace kav::bots {

enum class Urgency { NONE, SOON, NOW };

double storm_share(const Sea& sea);   // of its whole time, 0 to 1
double storm_margin(const Sea& sea);  // metres to keep from the edge of the next circle
bool is_outside_next(const Sea& sea, const engine::Vec2& pos, double margin = 0.0);
double seconds_to_shelter(const Sea& sea, const engine::Vec2& pos);  // sailing into the next circle, margin included
double seconds_to_wall(const Sea& sea, const engine::Vec2& pos);     // until the wall is there; infinite: never
Urgency storm_urgency(const Sea& sea, const Brain& b);

}  // namespace kav::bots
