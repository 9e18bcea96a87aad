#include "game/presentation/show/wakes.h"

namespace kav {
namespace {

using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

constexpr double LIFE_S = 6.0;
constexpr double LEAST_STRENGTH = 0.01;
constexpr int TINTS = 4;

// A square metre, which the program stretches and lays onto the waves.
engine::MeshRef square() {
  constexpr std::uint32_t ACROSS = 3, ALONG = 4;
  engine::Surface surface;
  for (std::uint32_t row = 0; row <= ALONG; ++row) {
    for (std::uint32_t column = 0; column <= ACROSS; ++column) {
      const Vec2 place(static_cast<float>(column) / ACROSS, static_cast<float>(row) / ALONG);
      surface.vertices.push_back({.pos = engine::on_sea(place - 0.5f), .uv = place});
      if (row == ALONG || column == ACROSS) continue;
      const std::uint32_t here = row * (ACROSS + 1) + column, next_row = here + ACROSS + 1;
      surface.indices.insert(surface.indices.end(), {here, here + 1, next_row, next_row, here + 1, next_row + 1});
    }
  }
  return std::make_shared<engine::Mesh>(std::vector{std::move(surface)});
}

engine::MaterialRef material(engine::TextureRef foam) {
  auto material = std::make_shared<engine::Material>("kav_wake");
  material->blend = engine::Blend::ALPHA;
  material->depth_write = false;
  material->priority = -1;  // on the water, below smoke and spray
  material->params.set("foam_tex", std::move(foam));
  material->params.set("life", LIFE_S);
  return material;
}

}  // namespace

Wakes::Wakes(engine::Node& parent, engine::TextureRef foam)
    : _node(parent.make<engine::InstancesNode>("Wakes", square(), material(std::move(foam)))) {}

void Wakes::set_limits(int capacity, double draw_r) {
  _draw_r = draw_r;
  if (_capacity == static_cast<std::size_t>(capacity)) return;
  _capacity = static_cast<std::size_t>(capacity);
  _node.instances.clear();
  _node.instances.reserve(_capacity);
}

void Wakes::add(const Vec3& pos, const Vec3& direction, double strength, int tint) {
  if (!(strength > LEAST_STRENGTH) || engine::distance(engine::flat(pos), _camera) > _draw_r) return;
  Vec2 ahead = engine::flat(direction);
  ahead = engine::length_squared(ahead) < 0.0001 ? Vec2(0.0f, -1.0f) : engine::normalized(ahead);

  auto& marks = _node.instances;
  if (marks.size() == _capacity) marks.erase(marks.begin());
  marks.push_back({.transform{Vec4(ahead.y, 0.0f, -ahead.x, 0.0f), Vec4(0.0f, 1.0f, 0.0f, 0.0f),
                              Vec4(ahead.x, 0.0f, ahead.y, 0.0f), Vec4(pos.x, 0.0f, pos.z, 1.0f)},
                   .extra{_time, std::min(strength, 1.0), engine::clamp(tint, 0, TINTS - 1) / double{TINTS}, 0.0}});
}

void Wakes::frame(double wave_time, const Vec3& camera) {
  _time = wave_time;
  _camera = engine::flat(camera);
  auto& marks = _node.instances;
  const auto is_fresh = [&](const auto& mark) { return _time - mark.extra.x < LIFE_S; };
  marks.erase(marks.begin(), std::ranges::find_if(marks, is_fresh));
}

}  // namespace kav
