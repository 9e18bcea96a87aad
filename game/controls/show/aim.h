// Which ship a player means, judged by where he looks.
#pragma once

#include "engine/show/scene.h"
#include "game/naval/kav_sim.h"

namespace kav {

// The ship closest to the line of sight, or to the point of the sea at which it ends, among those within
// `range` metres of his own; nullptr when he looks at none.
Ship* ship_in_sight(const Sim& sim, const Ship& own, const engine::CameraView& view, const engine::Vec2& aim_point,
                    double range);

// Which way a ship has to turn until a point lies abeam, where its guns bear: −1 to port, 1 to starboard.
int turn_to_aim(const Ship& own, const engine::Vec2& point);

}  // namespace kav
