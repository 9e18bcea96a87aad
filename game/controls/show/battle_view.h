// From where a deck battle is watched: over the end of the player's ship, both ships whole and side by side,
// his own always to the left. The view is the same from the first moment, while the ships still come together.
#pragma once

#include "game/controls/show/camera_pose.h"

namespace kav {

class Ship;
struct Battle;

inline constexpr double BATTLE_FOV_DEG = 36.0;

// `turn` swings the camera around the fight, in radians.
CameraPose battle_view(const Battle& battle, const Ship& own, double turn);

}  // namespace kav
