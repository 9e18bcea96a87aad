#include "game/presentation/show/shore_map.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

using engine::Vec2;

IslandInfo round_island(const Vec2& pos, double shore_r) {
  IslandInfo island;
  island.pos = pos;
  island.rv = shore_r;
  return island;
}

// As the sea's program reads it, without blending between pixels.
double shade(const ShoreMap& map, const Vec2& at) {
  const Vec2 place = (at - Vec2(map.rect.x, map.rect.y)) * Vec2(map.rect.z, map.rect.w);
  const std::uint8_t* texel =
      map.image.at(static_cast<int>(place.x * map.image.width), static_cast<int>(place.y * map.image.height));
  return (texel[0] * 256 + texel[1]) / 65535.0;
}

TEST(ShoreMap, RisesFromTheShoreToTheOpenSea) {
  const std::vector islands{round_island({300.0f, -200.0f}, 50.0), round_island({300.0f, 20.0f}, 50.0)};
  const ShoreMap map = draw_shore_map(islands, 1000.0);
  const double pixel = 2800.0 / 1024.0 / 120.0;
  EXPECT_EQ(shade(map, {300.0f, -200.0f}), 0.0);
  EXPECT_EQ(shade(map, {255.0f, -200.0f}), 0.0);
  EXPECT_NEAR(shade(map, {220.0f, -200.0f}), 0.25, pixel);
  EXPECT_NEAR(shade(map, {300.0f, -340.0f}), 0.75, pixel);
  EXPECT_EQ(shade(map, {129.0f, -200.0f}), 1.0);
  EXPECT_NEAR(shade(map, {300.0f, -90.0f}), 0.25, pixel) << "half as deep as beside one island alone";
}

TEST(ShoreMap, IsFinerForLargeSeasAndReachesBeyondThem) {
  EXPECT_EQ(draw_shore_map({}, 2100.0).image.width, 1024);
  EXPECT_EQ(draw_shore_map({}, 2101.0).image.width, 2048);

  const std::vector at_the_rim{round_island({0.0f, 1380.0f}, 60.0)};
  const ShoreMap map = draw_shore_map(at_the_rim, 1000.0);
  EXPECT_EQ(shade(map, {0.0f, 1399.0f}), 0.0);
  EXPECT_EQ(shade(map, {0.0f, -1399.0f}), 1.0);
}

}  // namespace
}  // namespace kav
