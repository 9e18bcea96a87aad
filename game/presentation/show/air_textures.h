// The pictures that sky, rain and storm are drawn with. Loading them takes a tenth of a second, so a run does it once.
#pragma once

#include "engine/files.h"
#include "engine/show/image.h"

namespace kav {

struct AirTextures {
  AirTextures() = default;  // none, for who looks at no picture
  explicit AirTextures(const engine::Files& files);

  // Clouds as art/show/clouds.cpp paints them, lit from four sides.
  engine::TextureRef sky;   // all around from left to right, from the zenith down to the horizon
  engine::TextureRef wall;  // a stretch of the storm's
  // Red: soft noise. Green: puffs. Blue and alpha: the same two, finer.
  engine::TextureRef noise;
};

}  // namespace kav
