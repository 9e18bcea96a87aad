#include "game/ui_kits/show/ribbon_paint.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

using Texel = std::array<int, 4>;

Texel painted(const Texel& texel, Ribbon tone) {
  engine::Image image(1, 1);
  std::ranges::copy(texel, image.at(0, 0));
  const engine::Image result = painted_ribbon(image, tone);
  const std::uint8_t* out = result.at(0, 0);
  return {out[0], out[1], out[2], out[3]};
}

TEST(RibbonPaint, OnlyTheRedClothTakesAnotherColour) {
  constexpr Texel CLOTH{200, 24, 20, 255}, FOLD{100, 12, 10, 200};
  for (const Texel& trim : {Texel{232, 179, 60, 255}, Texel{43, 29, 18, 255}, Texel{255, 255, 255, 128}}) {
    EXPECT_EQ(painted(trim, Ribbon::GREEN), trim);
  }
  const Texel green = painted(CLOTH, Ribbon::GREEN), fold = painted(FOLD, Ribbon::GREEN);
  EXPECT_GT(green[1], 2 * green[0]);
  EXPECT_GT(green[1], 2 * green[2]);
  EXPECT_NEAR(fold[1], green[1] / 2.0, 1.0) << "folds stay as dark";
  EXPECT_EQ(fold[3], 200);

  const Texel blue = painted(CLOTH, Ribbon::LEVEL_2), dark = painted(CLOTH, Ribbon::LEVEL_4);
  EXPECT_GT(blue[2], 2 * blue[0]);
  EXPECT_LT(dark[0], 60);
}

}  // namespace
}  // namespace kav
