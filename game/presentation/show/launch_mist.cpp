#include "game/presentation/show/launch_mist.h"

namespace kav {
namespace {

using engine::clamp, engine::Vec3;

constexpr double FULL_S = 0.35, GONE_S = 2.6;
constexpr float RADIUS_M = 340.0f;
constexpr float SINKS_M = 1.2f;  // as it fades

struct Layer {
  float height;  // m
  float seed;
  double early;  // what is left of the mist when this layer has gone
};
constexpr std::array<Layer, 3> LAYERS{{{0.5f, 0.0f, 0.0}, {1.6f, 0.17f, 0.12}, {3.0f, 0.41f, 0.24}}};

engine::MeshRef sheet() {
  engine::MeshBuilder builder;
  builder.quad({-RADIUS_M, 0.0f, RADIUS_M}, {-RADIUS_M, 0.0f, -RADIUS_M}, {RADIUS_M, 0.0f, -RADIUS_M},
               {RADIUS_M, 0.0f, RADIUS_M});
  return std::make_shared<engine::Mesh>(std::vector{builder.take(nullptr)});
}

engine::MaterialRef material(const AirTextures& textures) {
  auto material = std::make_shared<engine::Material>("kav_mist");
  material->blend = engine::Blend::ALPHA;
  material->two_sided = true;
  material->depth_write = false;
  material->params.set("noise", textures.noise);
  material->params.set("radius", RADIUS_M);
  return material;
}

}  // namespace

LaunchMist::LaunchMist(engine::Scene& scene, const AirTextures& textures) {
  const engine::MeshRef mesh = sheet();
  const engine::MaterialRef look = material(textures);
  for (engine::MeshNode*& layer : _layers) {
    layer = &scene.root.make<engine::MeshNode>("LaunchMist", mesh, look);
    layer->casts_shadow = layer->visible = false;
  }
}

double LaunchMist::strength() const { return 1.0 - engine::smoothstep(0.0, 1.0, (_age - FULL_S) / (GONE_S - FULL_S)); }

void LaunchMist::frame(double dt, const Vec3& around) {
  _age += dt;
  for (std::size_t i = 0; i < _layers.size(); ++i) {
    const Layer& layer = LAYERS[i];
    const auto left = static_cast<float>(clamp((strength() - layer.early) / (1.0 - layer.early), 0.0, 1.0));
    _layers[i]->visible = left > 0.0f;
    _layers[i]->place({around.x, layer.height - SINKS_M * (1.0f - left), around.z});
    _layers[i]->extra = {layer.seed, left, 0.0f, 0.0f};
  }
}

}  // namespace kav
