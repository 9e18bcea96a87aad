// Looks at what effects are made of.
#include "game/presentation/show/kav_fx.h"
#include "tests/game/drawn_scene.h"

namespace kav {
namespace {

using engine::Vec3;

using FxPicture = DrawnScene<64>;

TEST_F(FxPicture, EveryLookIsSeenInItsColour) {
  engine::Image lace(1, 1);
  lace.rgba.assign(4, 255);
  scene.shared.set("foam_tex", std::make_shared<engine::Texture>(std::move(lace)));
  scene.camera = {.pos = {0, 12, 0}, .forward = {0, -1, 0}, .up = {0, 0, -1}, .fov_deg = 40.0};
  const FxTextures textures(files);
  const Vec3 empty = draw_mean();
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
    const Vec3 seen = draw_mean() - empty;
    EXPECT_GT(seen.b, 0.3f) << look;
    EXPECT_GT(seen.g, 2.0f * seen.b) << look;
    EXPECT_GT(seen.r, 1.3f * seen.g) << look;
    scene.root.clear();
  }
}

}  // namespace
}  // namespace kav
