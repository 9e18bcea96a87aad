#include "game/appearance/show/figures.h"

#include "game/presentation/show/magnification.h"
#include "game/rules/kav_config.h"

namespace kav {
namespace {

using engine::Mat4;
using engine::rgb;
using engine::Vec3;
using engine::Vec4;

constexpr double BLEND_S = 0.14;
constexpr double SHADOWS_M = 45.0;

const std::array<Vec4, 4> CLOTHS{engine::linear(rgb(0xe2382c)), engine::linear(rgb(0x2f9e58))};
std::array<Vec4, 4> skins_of(Look costume) {
  constexpr ByLook<std::array<std::uint32_t, 4>> SKINS{{{0xf5b380, 0xd98e58, 0xa8683c, 0x74452a},
                                                        {0x2fa8a8, 0x2488b0, 0x35b58c, 0x4a78c4},
                                                        {0xb4cda8, 0x9cbcae, 0xc8cfa8, 0x8fae98}}};
  std::array<Vec4, 4> skins;
  std::ranges::transform(SKINS[costume], skins.begin(), [](std::uint32_t hex) { return engine::linear(rgb(hex)); });
  return skins;
}

engine::MaterialRef make_material(Look costume, int armor, const engine::TextureRef& poses) {
  constexpr std::array<double, 5> RIMS{0.0, 0.0, 0.5, 0.8, 1.0}, PULSES{0.0, 0.0, 0.0, 3.0, 5.0};
  auto material = std::make_shared<engine::Material>("figure");
  const auto level = static_cast<std::size_t>(armor);
  const Vec4 light = engine::linear(level_color(std::max(armor, 1))) * static_cast<float>(RIMS[level]);
  material->params.set("rim", Vec4(Vec3(light), PULSES[level]));
  material->params.set("poses", poses);
  material->params.set("cloths", std::span(CLOTHS));
  material->params.set("skins", std::span<const Vec4>(skins_of(costume)));
  return material;
}

// As the program `figure` reads them.
float looks_of(const FigureLook& look, double flash) {
  constexpr std::array<Piece, 3> HATS{Piece::HAT, Piece::OTHER_HAT, Piece::THIRD_HAT};
  constexpr int CREW = 12, SKIN = 14, FLASH = 16;
  const auto piece = [](Piece p) { return 1 << static_cast<int>(p); };
  int bits = piece(Piece::BODY);
  if (look.glass != FigureLook::Glass::IN_HAND) {
    bits |= piece(static_cast<Piece>(static_cast<int>(Piece::SWORD) + static_cast<int>(look.weapon)));
  }
  if (look.glass == FigureLook::Glass::AT_BELT) bits |= piece(Piece::GLASS_AT_BELT);
  if (look.glass == FigureLook::Glass::IN_HAND) bits |= piece(Piece::GLASS_IN_HAND);
  if (look.rank == Rank::SAILOR) bits |= piece(HATS[static_cast<std::size_t>(look.person % 3)]);
  bits |= (look.own ? 1 : 0) << CREW;
  bits |= (look.person * 7 / 3 % 4) << SKIN;
  bits |= static_cast<int>(engine::clamp(flash, 0.0, 1.0) * 15.0) << FLASH;
  return static_cast<float>(bits);
}

// A soft dark spot, flat on the deck.
engine::MeshRef make_shadow() {
  constexpr int SIDES = 12;
  constexpr float RADIUS = 0.6f, ABOVE = 0.04f, DARK = 0.5f;
  auto material = std::make_shared<engine::Material>();
  material->blend = engine::Blend::ALPHA;
  material->unshaded = material->vertex_colors = true;
  material->depth_write = false;
  material->priority = -1;  // smoke lies over it
  engine::MeshBuilder spot;
  const auto edge = [](int i) {
    const double angle = engine::TAU * i / SIDES;
    return Vec3(RADIUS * std::sin(angle), ABOVE, RADIUS * std::cos(angle));
  };
  for (int i = 0; i < SIDES; ++i) spot.triangle({0, ABOVE, 0}, edge(i + 1), edge(i));
  for (engine::Vertex& vertex : spot.vertices()) {
    vertex.color = {0.04f, 0.03f, 0.08f, vertex.pos.x == 0.0f && vertex.pos.z == 0.0f ? DARK : 0.0f};
  }
  return std::make_shared<engine::Mesh>(std::vector{spot.take(material)});
}

}  // namespace

// --- what one does

float FigureMotion::Moment::row() const {
  const ClipInfo& info = clip_info(clip);
  const double share = info.loops ? seconds / info.seconds - std::floor(seconds / info.seconds)
                                  : engine::clamp(seconds / info.seconds, 0.0, 0.9999);
  return static_cast<float>(info.first_row + share * (info.rows - 1));
}

void FigureMotion::turn_to(const Moment& next) {
  _before = _now.row();
  _blend = 0.0;
  _now = next;
}

void FigureMotion::rest(Clip clip, double since) {
  if (_rest.clip == clip) return;
  _rest = {clip, since};
  if (!_acting) turn_to(_rest);
}

void FigureMotion::act(Clip clip) {
  turn_to({clip, 0.0});
  _acting = true;
}

void FigureMotion::hold(Clip clip, double share) {
  if (_rest.clip != clip) rest(clip);
  if (!_acting) _now.seconds = share * clip_info(clip).seconds;
}

void FigureMotion::frame(double dt) {
  _blend = std::min(_blend + dt / BLEND_S, 1.0);
  _now.seconds += dt;
  if (!_acting || _now.seconds < clip_info(_now.clip).seconds) return;
  _acting = false;
  turn_to(_rest);
}

Vec3 FigureMotion::rows() const { return {_now.row(), _before, engine::smoothstep(0.0, 1.0, _blend)}; }

// --- all of them

std::size_t FigureParts::kind_of(const FigureLook& look, bool near) {
  const int armor = engine::clamp(look.armor, 0, MAX_LEVEL);
  const int dressed = static_cast<int>(look.costume) * (MAX_LEVEL + 1) + armor;
  return static_cast<std::size_t>((dressed * 2 + (look.rank == Rank::CAPTAIN ? 1 : 0)) * 2 + (near ? 1 : 0));
}

FigureParts::FigureParts(const Models& models) {
  const engine::TextureRef poses = make_clip_texture();
  for (const Look costume : LOOKS) {
    for (int armor = 0; armor <= MAX_LEVEL; ++armor) make_kinds(costume, models.skin(costume), armor, poses);
  }
}

void FigureParts::make_kinds(Look costume, const Skin& skin, int armor, const engine::TextureRef& poses) {
  const engine::MaterialRef material = make_material(skin.look, armor, poses);
  for (const Rank rank : {Rank::CAPTAIN, Rank::SAILOR}) {
    for (const bool near : {false, true}) {
      engine::Surface surface = build_figure(rank, skin, armor, near);
      surface.material = material;
      _meshes[kind_of({.rank = rank, .costume = costume, .armor = armor}, near)] =
          std::make_shared<engine::Mesh>(std::vector{std::move(surface)});
    }
  }
}

Figures::Figures(engine::Scene& scene, const FigureParts& parts)
    : _scene(scene), _shadows(scene.root.make<engine::InstancesNode>("FigureShadows", make_shadow())) {
  constexpr std::size_t USUAL = 128;
  _shadows.instances.reserve(USUAL);
  auto& people = scene.root.make<engine::Node>("People");
  for (std::size_t kind = 0; kind < _nodes.size(); ++kind) {
    _nodes[kind] = &people.make<engine::InstancesNode>("Figures", parts.mesh(kind));
    _nodes[kind]->instances.reserve(USUAL);
  }
}

void Figures::clear() {
  _shadows.instances.clear();
  for (engine::InstancesNode* node : _nodes) node->instances.clear();
}

void Figures::add(const FigureLook& look, const FigureMotion& motion, const Mat4& place, double flash) {
  const double away = glm::distance(Vec3(place[3]), _scene.camera.pos) / magnification(_scene.camera);
  const Vec4 extra(motion.rows(), looks_of(look, flash));
  _nodes[FigureParts::kind_of(look, away < detail_m)]->instances.push_back({place, extra});
}

void Figures::add_shadow(const Mat4& floor) {
  if (glm::distance(Vec3(floor[3]), _scene.camera.pos) < SHADOWS_M) _shadows.instances.push_back({floor});
}

std::size_t Figures::count() const {
  std::size_t sum = 0;
  for (const engine::InstancesNode* node : _nodes) sum += node->instances.size();
  return sum;
}

}  // namespace kav
