// The player's actions, and the keys, buttons and sticks that do them unless he binds others.
#pragma once

#include "engine/show/actions.h"

namespace kav {

enum class Action {
  SAIL_UP,
  SAIL_DOWN,  // held at a stop: astern
  RUDDER_LEFT,
  RUDDER_RIGHT,
  FIRE,
  HARPOON,
  CUT,
  SPYGLASS,
  LOOK_LEFT,
  LOOK_RIGHT,
  LOOK_UP,
  LOOK_DOWN,
  ZOOM_IN,
  ZOOM_OUT,
  MAP,
  PAUSE,
  SHIELD,
  REPAIR,
  SKIP_LESSON,
  UNDERSTOOD,
};

engine::Actions default_actions();

}  // namespace kav
