#include "engine/show/flash_meter.h"

#include <gtest/gtest.h>

#include "engine/show/color.h"

namespace engine {
namespace {

constexpr int WIDTH = 320, HEIGHT = 180;
constexpr double PICTURE_S = 1.0 / 60.0;

Color gray(double luminance) {
  const double written = std::max(1.055 * std::pow(luminance, 1.0 / 2.4) - 0.055, 0.0);
  const auto part = static_cast<float>(written);
  return {part, part, part};
}

void fill(Image& picture, const Rect& part, const Color& color) {
  for (int y = static_cast<int>(part.pos.y); y < part.end().y; ++y) {
    for (int x = static_cast<int>(part.pos.x); x < part.end().x; ++x) {
      std::uint8_t* const texel = picture.at(x, y);
      for (int i = 0; i < 3; ++i) texel[i] = static_cast<std::uint8_t>(std::lround(255.0f * (&color.r)[i]));
    }
  }
}

// What two seconds of it come to, at `times` a second.
FlashMeter seen(const Color& first, const Color& second, double times, const Vec2& size = Vec2(WIDTH, HEIGHT)) {
  FlashMeter meter;
  Image picture(WIDTH, HEIGHT);
  fill(picture, {Vec2(0.0f), Vec2(WIDTH, HEIGHT)}, first);
  for (double now = 0.0; now < 2.0; now += PICTURE_S) {
    fill(picture, {Vec2(100.0f, 60.0f) * (size.x < WIDTH ? 1.0f : 0.0f), size},
         std::fmod(now * times, 1.0) < 0.5 ? first : second);
    meter.see(picture, now);
  }
  return meter;
}

TEST(FlashMeter, CountsWhatCanCauseSeizures) {
  constexpr Vec2 ALL(WIDTH, HEIGHT);
  const struct {
    std::string_view what;
    Color first, second;
    double times;
    Vec2 size;
    int light, red;
  } cases[] = {
      {"three a second", gray(0.2), gray(0.5), 3.0, ALL, 3, 0},
      {"five", gray(0.2), gray(0.5), 5.0, ALL, 5, 0},
      {"an eleventh of white", gray(0.2), gray(0.31), 5.0, ALL, 5, 0},
      {"too little", gray(0.2), gray(0.28), 5.0, ALL, 0, 0},
      {"bright on bright", gray(0.85), gray(1.0), 5.0, ALL, 0, 0},
      {"three tenths of a field", gray(0.2), gray(0.5), 5.0, {34.0f, 32.0f}, 5, 0},
      {"a fifth of one", gray(0.2), gray(0.5), 5.0, {28.0f, 26.0f}, 0, 0},
      {"dark red", gray(0.0), {0.6f, 0.0f, 0.0f}, 5.0, ALL, 0, 5},
      {"red that fades to gray", gray(0.2), {0.75f, 0.1f, 0.1f}, 5.0, ALL, 0, 5},
      {"brown", gray(0.0), {0.5f, 0.35f, 0.2f}, 5.0, ALL, 5, 0},
  };
  for (const auto& c : cases) {
    const FlashMeter meter = seen(c.first, c.second, c.times, c.size);
    EXPECT_EQ(meter.light().flashes, c.light) << c.what;
    EXPECT_EQ(meter.red().flashes, c.red) << c.what;
  }
}

TEST(FlashMeter, LightThatFadesIsOneFlashHoweverSlowly) {
  FlashMeter meter;
  Image picture(WIDTH, HEIGHT);
  for (double now = 0.0; now < 3.0; now += PICTURE_S) {
    const double since = std::fmod(now, 0.25);  // struck anew each time
    fill(picture, {Vec2(0.0f), Vec2(WIDTH, HEIGHT)}, gray(0.1 + 0.4 * (1.0 - since / 0.25)));
    meter.see(picture, now);
  }
  EXPECT_EQ(meter.light().flashes, 4);
  EXPECT_GE(meter.light().at, 0.99);
}

// All of it gets brighter and darker five times a second, each half only half as often.
TEST(FlashMeter, HalvesThatChangeInTurnFlash) {
  FlashMeter meter;
  Image picture(WIDTH, HEIGHT);
  for (int i = 0; i < 20; ++i) {
    for (const int half : {0, 1}) {
      const bool is_dark = i % 4 == 2 * half;
      fill(picture, {Vec2(half * WIDTH / 2, 0.0f), Vec2(WIDTH / 2, HEIGHT)}, gray(is_dark ? 0.1 : 0.7));
    }
    meter.see(picture, 0.1 * i);
  }
  EXPECT_EQ(meter.light().flashes, 5);
}

TEST(FlashMeter, StripesThatPassDontFlash) {
  FlashMeter meter;
  Image picture(WIDTH, HEIGHT);
  for (int i = 0; i < 120; ++i) {
    for (int x = 0; x < WIDTH; ++x) {
      fill(picture, {Vec2(x, 0.0f), Vec2(1.0f, HEIGHT)}, gray((x + 2 * i) % 16 < 8 ? 0.7 : 0.1));
    }
    meter.see(picture, i * PICTURE_S);
  }
  EXPECT_EQ(meter.light().flashes, 0);
}

}  // namespace
}  // namespace engine
