#include "engine/show/noise_texture.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

using Kind = NoiseRecipe::Kind;

constexpr int SIZE = 100;
const std::pair<const char*, NoiseRecipe> RECIPES[] = {
    {"smooth", {.kind = Kind::SMOOTH, .seed = 1, .frequency = 0.037, .octaves = 2}},
    {"one hill", {.kind = Kind::SMOOTH, .seed = 2, .frequency = 0.001}},
    {"nearest", {.kind = Kind::NEAREST, .seed = 3, .frequency = 0.053}},
    {"borders", {.kind = Kind::BORDERS, .seed = 4, .frequency = 0.053}},
    {"warped", {.kind = Kind::BORDERS, .seed = 5, .frequency = 0.03, .warp = 15.0, .warp_frequency = 0.02}},
};

// The largest step between a texel and the next, from column or row `at` to the following one.
int step(const Image& image, int at, bool across) {
  int largest = 0;
  for (int i = 0; i < SIZE; ++i) {
    const int next = (at + 1) % SIZE;
    const int a = across ? *image.at(at, i) : *image.at(i, at), b = across ? *image.at(next, i) : *image.at(i, next);
    largest = std::max(largest, std::abs(a - b));
  }
  return largest;
}

TEST(NoiseTexture, TilesWithoutASeam) {
  for (const auto& [name, recipe] : RECIPES) {
    const Image image = noise_image(SIZE, recipe);
    for (const bool across : {false, true}) {
      int inside = 0;
      for (int at = 0; at + 1 < SIZE; ++at) inside = std::max(inside, step(image, at, across));
      EXPECT_LE(step(image, SIZE - 1, across), inside + 1) << name;
      EXPECT_LT(inside, 60) << name << " should be continuous everywhere";
    }
  }
}

TEST(NoiseTexture, UsesTheWholeRangeAndCanBeInverted) {
  for (auto [name, recipe] : RECIPES) {
    const Image image = noise_image(SIZE, recipe);
    recipe.inverted = true;
    const Image inverted = noise_image(SIZE, recipe);
    int lowest = 255, highest = 0;
    for (std::size_t i = 0; i < image.rgba.size(); i += 4) {
      lowest = std::min<int>(lowest, image.rgba[i]);
      highest = std::max<int>(highest, image.rgba[i]);
      ASSERT_NEAR(image.rgba[i] + inverted.rgba[i], 255, 1) << name;
    }
    EXPECT_EQ(lowest, 0) << name;
    EXPECT_EQ(highest, 255) << name;
  }
}

TEST(NoiseTexture, NormalsLeanDownhill) {
  const NoiseRecipe recipe{.seed = 6, .frequency = 0.02};
  const Image heights = noise_image(SIZE, recipe), normals = noise_normals(SIZE, recipe, 40.0);
  for (int y = 1; y + 1 < SIZE; ++y) {
    for (int x = 1; x + 1 < SIZE; ++x) {
      const std::uint8_t* const normal = normals.at(x, y);
      const double rise_x = (*heights.at(x + 1, y) - *heights.at(x - 1, y)) / 2.0 / 255.0 * 40.0;
      const double rise_y = (*heights.at(x, y + 1) - *heights.at(x, y - 1)) / 2.0 / 255.0 * 40.0;
      const Vec3 expected = normalized(Vec3(-rise_x, -rise_y, 1.0)) * 127.5f + 127.5f;
      for (int i = 0; i < 3; ++i) ASSERT_NEAR(normal[i], expected[i], 12.0) << x << ", " << y;
    }
  }
}

}  // namespace
}  // namespace engine
