#include "game/presentation/show/air_textures.h"

#include <future>

#include "engine/show/noise_texture.h"

namespace kav {
namespace {

using engine::Image;
using engine::NoiseRecipe;
using engine::Texture;

Image load(const engine::Files& files, std::string_view path) {
  if (auto image = engine::read_image(files, path)) return std::move(*image);
  return Image(1, 1);  // clear
}

// One noise in each channel, so that a single look gets them all.
Image noises() {
  constexpr int SIZE = 512;
  constexpr auto PUFFS = NoiseRecipe::Kind::NEAREST;
  const std::array<NoiseRecipe, 4> recipes{{
      {.seed = 31, .frequency = 0.012, .octaves = 5},
      {.kind = PUFFS, .seed = 57, .frequency = 0.02, .octaves = 3, .inverted = true},
      {.seed = 4242, .frequency = 0.03, .octaves = 4},
      {.kind = PUFFS, .seed = 1717, .frequency = 0.05, .octaves = 2, .gain = 0.35, .inverted = true},
  }};
  Image all(SIZE, SIZE);
  for (std::size_t channel = 0; channel < recipes.size(); ++channel) {
    const Image one = engine::noise_image(SIZE, recipes[channel]);
    for (std::size_t i = channel; i < all.rgba.size(); i += 4) all.rgba[i] = one.rgba[i - channel];
  }
  return all;
}

}  // namespace

AirTextures::AirTextures(const engine::Files& files) {
  auto sky_image = std::async(std::launch::async, [&] { return load(files, "kav/sky/clouds.png"); });
  auto wall_image = std::async(std::launch::async, [&] { return load(files, "kav/sky/storm_wall.png"); });
  noise = std::make_shared<Texture>(noises());
  wall = std::make_shared<Texture>(wall_image.get());
  sky = std::make_shared<Texture>(sky_image.get(), Texture::Use{.mipmaps = false});  // always seen enlarged
}

}  // namespace kav
