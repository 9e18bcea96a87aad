#include "game/presentation/show/wakes.h"

namespace kav {
namespace {

using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

constexpr double LIFE_S = 6.0;
constexpr double LEAST_STRENGTH = 0.01;
constexpr int TINTS = 4;

engine::MaterialRef make_material() {
  auto material = std::make_shared<engine::Material>("kav_wake");
  material->blend = engine::Blend::ALPHA;
  material->depth_write = false;
  material->two_sided = true;
  material->priority = -1;  // on the water, below smoke and spray
  material->params.set("life", LIFE_S);
  return material;
}

// No transform, but what the program works one out from. A hull's length tells it from a ribbon.
engine::InstancesNode::Instance facts(const WakePoint& from, const WakePoint& to, double half_beam, double hull_length,
                                      int tint) {
  return {.transform{Vec4(from.pos, from.time, 0.0f), Vec4(from.ahead, from.strength, 0.0f),
                     Vec4(to.ahead, half_beam, 0.0f), Vec4(to.pos, hull_length, 1.0f)},
          .extra{to.time, to.strength, engine::clamp(tint, 0, TINTS - 1) / double{TINTS}, 0.0}};
}

}  // namespace

engine::MeshRef water_grid(std::uint32_t columns, std::uint32_t rows) {
  engine::Surface surface;
  for (std::uint32_t row = 0; row <= rows; ++row) {
    for (std::uint32_t column = 0; column <= columns; ++column) {
      const Vec2 place(static_cast<float>(column) / static_cast<float>(columns),
                       static_cast<float>(row) / static_cast<float>(rows));
      surface.vertices.push_back({.uv = place});
      if (row == rows || column == columns) continue;
      const std::uint32_t here = row * (columns + 1) + column, next_row = here + columns + 1;
      surface.indices.insert(surface.indices.end(), {here, here + 1, next_row, next_row, here + 1, next_row + 1});
    }
  }
  return std::make_shared<engine::Mesh>(std::vector{std::move(surface)});
}

Wakes::Wakes(engine::Node& parent)
    : _ribbons(parent.make<engine::InstancesNode>("Wakes", water_grid(3, 1), make_material())),
      _hulls(parent.make<engine::InstancesNode>("HullFoam", water_grid(3, 7), _ribbons.material)) {}

void Wakes::set_limits(int capacity, double draw_r) {
  _draw_r = draw_r;
  if (_capacity == static_cast<std::size_t>(capacity)) return;
  _capacity = static_cast<std::size_t>(capacity);
  _ribbons.instances.clear();
  _ribbons.instances.reserve(_capacity);
}

bool Wakes::is_seen(const WakePoint& point) const {
  return point.strength > LEAST_STRENGTH && engine::distance(point.pos, _camera) <= _draw_r;
}

void Wakes::add(const WakePoint& from, const WakePoint& to, double half_beam, int tint) {
  if (!is_seen(to)) return;
  auto& stretches = _ribbons.instances;
  if (stretches.size() == _capacity) stretches.erase(stretches.begin());
  stretches.push_back(facts(from, to, half_beam, 0.0, tint));
}

void Wakes::surround(const WakePoint& last, const WakePoint& stern, double half_beam, double length, int tint) {
  if (!is_seen(stern)) return;
  _hulls.instances.push_back(facts(last, stern, half_beam, 0.0, tint));
  WakePoint bow = stern;
  bow.pos += stern.ahead * static_cast<float>(length);
  _hulls.instances.push_back(facts(stern, bow, half_beam, length, tint));
}

void Wakes::frame(double wave_time, const Vec3& camera) {
  _time = wave_time;
  _camera = engine::flat(camera);
  _hulls.instances.clear();
  auto& stretches = _ribbons.instances;
  const auto is_fresh = [&](const auto& stretch) { return _time - stretch.extra.x < LIFE_S; };
  stretches.erase(stretches.begin(), std::ranges::find_if(stretches, is_fresh));
}

}  // namespace kav
