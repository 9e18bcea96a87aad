// The picture that every island is drawn with. Making it takes some tens of milliseconds, so a run makes it once.
#pragma once

#include "engine/show/image.h"

namespace kav {

struct IslandTextures {
  IslandTextures();

  // Red: soft noise. Green: tufts, bright in the middle and dark where they meet. Blue and alpha: how those slope
  // along the picture's rows and down its columns, level at one half.
  engine::TextureRef noise;
};

}  // namespace kav
