// What a player sets for playing by touch.
#pragma once

#include "engine/maths.h"

namespace kav {

struct TouchSettings {
  enum class Size { SMALL, MEDIUM, LARGE };
  enum class Assist { OFF, STANDARD, STRONG };
  enum class Haptics { OFF, LIGHT, FULL };
  enum class Labels { AUTO, ALWAYS, NEVER };

  bool lefty = false;  // the sails lie on the right, the weapons on the left
  Size size = Size::MEDIUM;
  double opacity = 0.7;  // of controls that no finger holds
  Assist assist = Assist::STANDARD;
  Haptics haptics = Haptics::FULL;
  bool fixed_helm = false;                       // else it comes to the thumb
  bool hold_spyglass = false, hold_cut = false;  // else a tap begins and a tap ends it
  Labels labels = Labels::AUTO;                  // AUTO: until the player knows his controls
  double recenter_s = 5.0;                       // without a look until the view turns ahead again; INF: never

  bool operator==(const TouchSettings&) const = default;
};

}  // namespace kav
