/*
 * Packs three noise pictures into the four channels of one texture, so that a shader gets them all
 * with one lookup. The soft noise stays in red, and the others are copied over the remaining
 * channels.
 */
#include "game/world/show/island_textures.h"

#include "engine/show/noise_texture.h"

namespace kav {
namespace {

constexpr int SIZE = 512;
constexpr double TUFT_HEIGHT = 9.0;  // texels

constexpr engine::NoiseRecipe SOFT{.seed = 99, .frequency = 0.02, .octaves = 4};
constexpr engine::NoiseRecipe TUFTS{.kind = engine::NoiseRecipe::Kind::NEAREST,
                                    .seed = 7,
                                    .frequency = 0.047,
                                    .octaves = 2,
                                    .gain = 0.45,
                                    .inverted = true};

}  // namespace

IslandTextures::IslandTextures() {
  engine::Image image = engine::noise_image(SIZE, SOFT);
  const engine::Image tufts = engine::noise_image(SIZE, TUFTS);
  // From the same recipe and size as the tufts, or the slopes would not fit the tufts they belong
  // to.
  const engine::Image slopes = engine::noise_normals(SIZE, TUFTS, TUFT_HEIGHT);
  // Four bytes for each texel. One index serves all three pictures, which therefore must be
  // equally large.
  for (std::size_t texel = 0; texel < image.rgba.size(); texel += 4) {
    image.rgba[texel + 1] = tufts.rgba[texel];
    image.rgba[texel + 2] = slopes.rgba[texel];
    image.rgba[texel + 3] = slopes.rgba[texel + 1];
  }
  noise = std::make_shared<engine::Texture>(std::move(image));
}

}  // namespace kav
