// What the storm asks of a captain. All of it is neutral in a match without one.
#pragma once

#include "game/bots/fleet.h"

namespace kav::bots {

enum class Urgency { NONE, SOON, NOW };

double storm_share(const Fleet& fleet);   // of its whole time, 0 to 1
double storm_margin(const Fleet& fleet);  // metres to keep from the edge of the next circle
bool is_outside_next(const Fleet& fleet, const engine::Vec2& pos, double margin = 0.0);
double seconds_to_shelter(const Fleet& fleet,
                          const engine::Vec2& pos);                   // sailing into the next circle, margin included
double seconds_to_wall(const Fleet& fleet, const engine::Vec2& pos);  // until the wall is there; infinite: never
Urgency storm_urgency(const Fleet& fleet, const Brain& b);

}  // namespace kav::bots
