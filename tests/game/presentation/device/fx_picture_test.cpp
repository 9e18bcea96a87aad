// Looks at what effects are made of.
#include <gtest/gtest.h>

#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "game/presentation/show/kav_fx.h"

namespace kav {
namespace {

using engine::Vec3;

TEST(FxPicture, EveryLookIsSeenInItsColour) {
  auto display = engine::SdlDisplay::open({.width = 64, .height = 64, .offscreen = true, .mobile_gl = true});
  if (!display) GTEST_SKIP() << display.error();
  const engine::Files files;
  engine::GlRenderer renderer(files, **display);
  engine::Image lace(1, 1);
  lace.rgba.assign(4, 255);
  engine::Scene scene;
  scene.shared.set("foam_tex", std::make_shared<engine::Texture>(std::move(lace)));
  scene.camera = {.pos = {0, 12, 0}, .forward = {0, -1, 0}, .up = {0, 0, -1}, .fov_deg = 40.0};
  const FxTextures textures(files);
  const auto mean = [&] {
    renderer.draw(scene);
    const engine::Image picture = renderer.picture();
    Vec3 sum(0.0f);
    for (std::size_t i = 0; i < picture.rgba.size(); i += 4)
      sum += Vec3(picture.rgba[i], picture.rgba[i + 1], picture.rgba[i + 2]);
    return sum / static_cast<float>(picture.rgba.size() / 4);
  };
  const Vec3 empty = mean();
  for (int look = FxLook::SMOKE; look <= FxLook::HALO; ++look) {
    Fx fx(scene, textures);
    fx.frame(0.0);
    FxPool pool(
        fx,
        {.parts = {{.look = static_cast<float>(look),
                    .facing = look == FxLook::RING ? engine::Emission::Facing::FLAT : engine::Emission::Facing::CAMERA,
                    .scale = 6.0,
                    .color = {1.0f, 0.5f, 0.1f}}}},
        1);
    pool.play(Vec3(0.0f));
    fx.frame(0.3);
    const Vec3 seen = mean() - empty;
    EXPECT_GT(seen.b, 0.3f) << look;
    EXPECT_GT(seen.g, 2.0f * seen.b) << look;
    EXPECT_GT(seen.r, 1.3f * seen.g) << look;
    scene.root.clear();
  }
}

}  // namespace
}  // namespace kav
