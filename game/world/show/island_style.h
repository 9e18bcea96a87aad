// What makes one island look unlike the next, from close by and from the horizon. Only for the eye.
#pragma once

#include "game/world/kav_world.h"

namespace kav {

struct IslandStyle {
  enum class Cover {
    JUNGLE,    // treetop beside treetop
    BLOSSOMS,  // a jungle in flower
    GROVE,     // palms on a meadow
    OLD_TREE,  // one that spreads over a meadow
    BARE,      // sand or stones with a few plants
  } cover = Cover::JUNGLE;
  double stone = 0.5;     // black 0, sandstone, white 1
  double blossoms = 0.0;  // none 0, pink, orange, gold 1
  double yellow = 0.0;    // leaves, −0.5 to 0.5
  bool stacks = false;    // its rocks stand like towers, not boulders
};

IslandStyle style_of(const World& world, const IslandInfo& island);

}  // namespace kav
