// Noise as pictures that tile without a seam, for the sea, the sky and the like. They are made while the game
// loads, by all processor cores.
#pragma once

#include <cstdint>

#include "engine/show/image.h"

namespace engine {

struct NoiseRecipe {
  enum class Kind : std::uint8_t {
    SMOOTH,   // soft hills and hollows
    NEAREST,  // the distance to the nearest of scattered points
    BORDERS,  // the distance to the second-nearest minus that to the nearest: 0 where their cells meet
  };
  Kind kind = Kind::SMOOTH;
  std::uint32_t seed = 0;
  double frequency = 0.01;      // per texel; moved a little so that the picture's sides fit together
  int octaves = 1;              // each has twice the frequency of the one before
  double gain = 0.5;            // and so much of its weight
  double warp = 0.0;            // texels by which smooth noise shifts the picture's parts
  double warp_frequency = 0.0;  // per texel
  bool inverted = false;
};

// Grey from 0 to 1, both of which occur.
Image noise_image(int size, const NoiseRecipe& recipe);

// The same picture as a normal map: x along its rows, y down its columns, z out of it. White is `height` texels
// above black.
Image noise_normals(int size, const NoiseRecipe& recipe, double height);

}  // namespace engine
