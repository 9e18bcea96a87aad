// How long it takes to find out what a large battle shows, and to make the noise textures of a match.
#include <fmt/format.h>

#include <algorithm>

#include "bench/measure.h"
#include "engine/random.h"
#include "engine/show/draw_list.h"
#include "engine/show/noise_texture.h"

namespace {

using namespace engine;

constexpr int SHIPS = 100, PARTS = 20, BATCHES = 200, PROPS = 40;

MeshRef box(const MaterialRef& material) {
  MeshBuilder builder;
  builder.box(Vec3(0.0f), Vec3(4.0f));
  return std::make_shared<Mesh>(std::vector{builder.take(material)});
}

// All of it in view, which costs most.
void fill(Scene& scene) {
  Random random(1);
  const auto somewhere = [&] { return Vec3(random.real(-500.0, 500.0), 0.0, random.real(-3000.0, -1500.0)); };
  std::vector<MeshRef> meshes;
  for (int i = 0; i < PARTS; ++i) meshes.push_back(box(std::make_shared<Material>()));

  for (int i = 0; i < SHIPS; ++i) {
    Node3& ship = scene.root.make<Node3>("Ship");
    ship.place(somewhere(), random.real(0.0, TAU));
    for (const MeshRef& mesh : meshes) ship.make<MeshNode>("Part", mesh);
  }
  for (int i = 0; i < BATCHES; ++i) {
    auto& batch = scene.root.make<InstancesNode>("Props", meshes[static_cast<std::size_t>(i % PARTS)]);
    batch.place(somewhere());
    batch.bounds = {Vec3(0.0f), 50.0f};
    batch.instances.resize(PROPS);
  }
}

}  // namespace

int main() {
  Scene scene;
  fill(scene);
  scene.sun.shadows = Sun::Shadows::TWO;
  DrawList list;
  fmt::print("draw_list {:.3f} ms\n", time_of(500, [&] { list.gather(scene, 1.78); }));
  fmt::print("draw_calls {} calls\n", list.opaque.size());
  fmt::print("noise_512 {:.1f} ms\n", time_of(20, [] { noise_image(512, {.frequency = 0.018, .octaves = 3}); }));
}
