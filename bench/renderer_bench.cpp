// What a frame of some 200 draw calls costs the processor, apart from drawing itself: the driver here throws away
// whatever it is given.
#include <fmt/format.h>

#include <glm/gtc/matrix_transform.hpp>

#include "bench/allocations.h"
#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"

namespace {

using namespace engine;

MaterialRef painted(Color color) {
  auto material = std::make_shared<Material>();
  material->albedo = color;
  return material;
}

// Ships of 40 kinds with two surfaces each, in view and casting shadows.
void fill(Scene& scene) {
  constexpr int KINDS = 40, OF_EACH_KIND = 5;
  scene.camera.pos = {0.0f, 60.0f, 200.0f};
  scene.camera.forward = {0.0f, -0.3f, -1.0f};
  scene.sun.shadows = Sun::Shadows::TWO;
  scene.sun.shadow_distance = 600.0;
  scene.sky = std::make_shared<Material>("kav_sky");
  for (int kind = 0; kind < KINDS; ++kind) {
    MeshBuilder builder;
    builder.box(Vec3(0.0f), {4.0f, 4.0f, 12.0f});
    std::vector<Surface> surfaces{builder.take(painted(rgb(0x6B4A2F)))};
    builder.box({0.0f, 8.0f, 0.0f}, {6.0f, 8.0f, 0.2f});
    surfaces.push_back(builder.take(painted(rgb(0xF2EAD8))));
    const auto ship = std::make_shared<Mesh>(std::move(surfaces));
    for (int i = 0; i < OF_EACH_KIND; ++i) {
      scene.root.make<MeshNode>("ship", ship).place({(kind - KINDS / 2) * 5.0f, 0.0f, i * -20.0f}, kind * 0.2);
    }
  }
}

}  // namespace

int main() {
  setenv("GALLIUM_NOOP", "1", 1);
  const auto display = SdlDisplay::open({.offscreen = true});
  if (!display) {
    fmt::print(stderr, "{}\n", display.error());
    return 1;
  }
  const Files files;
  GlRenderer renderer(files, **display);
  Scene scene;
  fill(scene);
  renderer.draw(scene);  // loads everything

  constexpr int FRAMES = 1000;
  double shortest = INF;
  const long before = allocations;
  for (int i = 0; i < FRAMES; ++i) {
    renderer.draw(scene);
    shortest = std::min(shortest, renderer.figures().cpu_ms);
  }
  const double per_frame = static_cast<double>(allocations - before) / FRAMES;
  fmt::print("renderer_calls {} calls\n", renderer.figures().draw_calls);
  fmt::print("renderer_frame {:.3f} ms\n", shortest);
  fmt::print("renderer_allocations {:.2f} a_frame\n", per_frame);
}
