// Looks at a drawn sailor.
#include <gtest/gtest.h>

#include <numeric>

#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "game/appearance/show/figures.h"

namespace kav {
namespace {

using engine::Vec3;

// `in_time`: as a machine without a graphics card draws him.
void look_at_a_sailor(bool in_time) {
  SCOPED_TRACE(in_time);
  constexpr int SIDE = 120;
  auto display = engine::SdlDisplay::open({.width = SIDE, .height = SIDE, .offscreen = true, .mobile_gl = true});
  if (!display) GTEST_SKIP() << display.error();
  const engine::Files files;
  engine::GlRenderer renderer(files, **display, in_time);
  engine::Scene scene;
  scene.sun.toward = engine::normalized(Vec3(0.2f, 0.5f, 1.0f));
  scene.camera = {.pos = {0.0f, 1.0f, 6.0f}, .fov_deg = 30.0};  // 1.6 m to each side of his middle
  Figures people(scene, FigureParts(Models{engine::Value()}));
  const auto draw = [&](bool own) {
    people.clear();
    FigureMotion motion;
    motion.rest(Clip::IDLE);
    motion.frame(1.0);
    people.add({.own = own}, motion, engine::Mat4(1.0f));
    renderer.draw(scene);
    return renderer.picture();
  };
  const engine::Image foe = draw(false), own = draw(true);
  const auto brightness = [](const engine::Image& picture) {
    return std::accumulate(picture.rgba.begin(), picture.rgba.end(), 0.0);
  };
  scene.sun.toward.z = -scene.sun.toward.z;
  EXPECT_GT(brightness(own), 1.02 * brightness(draw(true))) << "the sun is behind him";
  people.clear();
  renderer.draw(scene);
  const engine::Image nobody = renderer.picture();

  const auto differs = [](const std::uint8_t* a, const std::uint8_t* b) {
    return std::abs(a[0] - b[0]) + std::abs(a[1] - b[1]) + std::abs(a[2] - b[2]) > 30;
  };
  int left = SIDE, right = 0, top = SIDE, bottom = 0, covered = 0, red = 0, green = 0;
  for (int y = 0; y < SIDE; ++y) {
    for (int x = 0; x < SIDE; ++x) {
      const std::uint8_t *a = foe.at(x, y), *b = own.at(x, y);
      if (!differs(a, nobody.at(x, y))) continue;
      ++covered;
      left = std::min(left, x);
      right = std::max(right, x);
      top = std::min(top, y);
      bottom = std::max(bottom, y);
      if (!differs(a, b)) continue;
      red += a[0] > a[1] + 20;
      green += b[1] > b[0] + 20;
    }
  }
  EXPECT_NEAR(left + right, SIDE, 14) << "he stands in the middle, with an arm on each side";
  EXPECT_GT(right - left, 30);
  EXPECT_GT(bottom - top, 65);
  EXPECT_GT(covered, 1300);
  EXPECT_GT(red, 200);
  EXPECT_GT(green, 200);
}

TEST(PeoplePicture, ASailorIsWholeAndWearsHisCrewsColour) {
  look_at_a_sailor(false);
  look_at_a_sailor(true);
}

}  // namespace
}  // namespace kav
