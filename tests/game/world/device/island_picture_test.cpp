// Looks at a drawn island.
#include "game/world/show/island_show.h"
#include "tests/game/drawn_scene.h"

namespace kav {
namespace {

using engine::Vec2;

constexpr int SIDE = 200;
using IslandPicture = DrawnScene<SIDE>;
using PalmPicture = DrawnScene<15>;

// Straight from above. A program that the card refuses leaves its things out, and the picture black.
TEST_F(IslandPicture, SandLiesAroundTheGreenAndRockOnThePeak) {
  constexpr double HEIGHT = 600.0;
  scene.sun.shadows = engine::Sun::Shadows::ONE;

  const World world(Mode::PRACTICE, engine::Random(3));
  const IslandInfo& island = world.islands().at(0);
  ASSERT_TRUE(island.large);
  scene.camera = {.pos = engine::on_sea(island.pos, HEIGHT), .forward = {0, -1, 0}, .up = {0, 0, -1}, .fov_deg = 40.0};
  IslandShow islands(scene, world, IslandTextures(), LootMeshes());
  islands.frame();
  const engine::Image picture = draw();

  const auto mean_around = [&](const Vec2& local) {
    const double scale = SIDE / 2.0 / (std::tan(engine::radians(20.0)) * (HEIGHT - island.height_local(local)));
    const int x = static_cast<int>(SIDE / 2.0 + local.x * scale), y = static_cast<int>(SIDE / 2.0 + local.y * scale);
    engine::Vec3 sum(0.0f);
    for (int i = 0; i < 9; ++i) {
      const std::uint8_t* texel = picture.at(x - 1 + i % 3, y - 1 + i / 3);
      sum += engine::Vec3(texel[0], texel[1], texel[2]) / 9.0f;
    }
    return sum;
  };
  int sandy = 0, green = 0;
  for (int i = 0; i < 16; ++i) {
    const double angle = engine::TAU * i / 16, shore = island.shore_r(angle);
    const engine::Vec3 beach = mean_around(polar(angle, shore - 8.0)), jungle = mean_around(polar(angle, 0.7 * shore));
    sandy += beach.r > 120.0f && beach.r > beach.b + 20.0f;
    green += jungle.g > jungle.r && jungle.g > jungle.b + 20.0f;
  }
  EXPECT_GE(sandy, 12);  // palms and caches stand on some of it
  EXPECT_GE(green, 12);
  const engine::Vec3 peak = mean_around(island.peak_off);
  EXPECT_GT(peak.b, 0.5f * peak.g);
}

// Leaves seen from behind take another light as they come nearer. Where one passes into the other there is light, too.
TEST_F(PalmPicture, NoLeafIsBlackAtAnyDistance) {
  scene.sun.toward = {0.0f, 0.6f, -0.8f};
  engine::MeshBuilder builder;
  builder.color = {0.5f, 0.5f, 0.5f, 1.0f};
  builder.quad({-900, -900, 0}, {-900, 900, 0}, {900, 900, 0}, {900, -900, 0});
  for (engine::Vertex& corner : builder.vertices()) corner.uv = {0.0f, 1.0f};
  const auto palm = std::make_shared<engine::Material>("kav_palm");
  palm->two_sided = true;
  scene.root.make<engine::MeshNode>("Leaf", std::make_shared<engine::Mesh>(std::vector{builder.take(palm)}));
  float away = 159.9995f;
  for (int i = 0; i < 80; ++i, away = std::nextafter(away, 200.0f)) {
    scene.camera = {.pos = {0.0f, 0.0f, -away}, .forward = {0, 0, 1}, .fov_deg = 90.0};
    ASSERT_GT(draw().at(7, 7)[0], 40) << i;
  }
}

}  // namespace
}  // namespace kav
