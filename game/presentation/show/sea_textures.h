// The pictures that every sea is drawn with. Making them takes some tens of milliseconds, so a run makes them once.
#pragma once

#include "engine/show/image.h"

namespace kav {

struct SeaTextures {
  SeaTextures();

  // Wind waves, from the longest that fit into the picture down to the smallest, all at one moment.
  // Red and green: their slopes, from −4 to 4 where 1 is usual. Blue: how steep, squared, from 0 to 8: the picture's
  // smaller levels keep the mean, which tells what they no longer show. Alpha: where gusts ruffle the water.
  engine::TextureRef normal_a, normal_b;
  // Red: threads of foam that widen, by rank: a share x of the picture is brighter than 1 − x. Green: patches, for
  // edges that are to be uneven. Blue: red squared, of which smaller levels keep the mean, too.
  engine::TextureRef foam;
};

}  // namespace kav
