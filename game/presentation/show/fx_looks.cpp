#include "game/presentation/show/fx_looks.h"

namespace kav {
namespace {

using engine::Mesh;
using engine::MeshBuilder;
using engine::MeshRef;

// A metre wide and high; uv runs from −1 to 1.
MeshRef make_sprite(const FxTextures& textures) {
  MeshBuilder quad;
  quad.quad({-0.5f, 0.5f, 0.0f}, {0.5f, 0.5f, 0.0f}, {0.5f, -0.5f, 0.0f}, {-0.5f, -0.5f, 0.0f});
  for (engine::Vertex& vertex : quad.vertices()) vertex.uv = 2.0f * engine::Vec2(vertex.pos);
  auto material = std::make_shared<engine::Material>("fx_sprite");
  material->blend = engine::Blend::PREMULTIPLIED;
  material->depth_write = false;
  material->two_sided = true;
  material->params.set("sides", textures.sides);
  material->params.set("bodies", textures.bodies);
  return std::make_shared<Mesh>(std::vector{quad.take(material)});
}

engine::MaterialRef make_solid_material(double metallic) {
  auto material = std::make_shared<engine::Material>("fx_solid");
  material->params.set("metallic", metallic);
  return material;
}

MeshRef make_chip() {
  MeshBuilder chip;
  chip.box(engine::Vec3(0.0f), engine::Vec3(1.0f));
  return std::make_shared<Mesh>(std::vector{chip.take(make_solid_material(0.0))});
}

MeshRef make_coin() {
  MeshBuilder coin;
  coin.cylinder({0.0f, -0.0175f, 0.0f}, {0.0f, 0.0175f, 0.0f}, 0.13, 0.13, 10);
  return std::make_shared<Mesh>(std::vector{coin.take(make_solid_material(1.0))});
}

engine::TextureRef load(const engine::Files& files, std::string_view path) {
  auto image = engine::read_image(files, path);
  return std::make_shared<engine::Texture>(image ? std::move(*image) : engine::Image(1, 1));
}

}  // namespace

FxTextures::FxTextures(const engine::Files& files)
    : sides(load(files, "kav/fx/sides.png")), bodies(load(files, "kav/fx/bodies.png")) {}

std::vector<engine::Particles::Layer> fx_layers(const FxTextures& textures) {
  return {{"FxSprites", make_sprite(textures)}, {"FxChips", make_chip(), false}, {"FxCoins", make_coin(), false}};
}

}  // namespace kav
