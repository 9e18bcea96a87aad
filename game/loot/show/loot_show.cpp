#include "game/loot/show/loot_show.h"

#include <glm/gtc/matrix_transform.hpp>

namespace kav {
namespace {

using engine::Mat4;
using engine::PI;
using engine::Vec2;
using engine::Vec3;

constexpr double DRAW_R = 1100.0;
constexpr std::size_t ROOM = 256;

constexpr double CRATE_AFLOAT_M = -0.55, BARREL_AFLOAT_M = 0.25;  // above the waves
constexpr double THROW_S = 0.8, THROW_HEIGHT_M = 3.0;
constexpr double SINKING_S = 3.0, SINKING_SPEED = 0.5;  // m/s

}  // namespace

LootShow::LootShow(engine::Scene& scene, const Loot& loot, const Ocean& ocean, const LootMeshes& meshes)
    : _loot(loot),
      _ocean(ocean),
      _crates(scene.root.make<engine::InstancesNode>("Crates", meshes.crate)),
      _barrels(scene.root.make<engine::InstancesNode>("Barrels", meshes.barrel)) {
  for (engine::InstancesNode* node : {&_crates, &_barrels}) node->instances.reserve(ROOM);
}

void LootShow::frame(double dt, double now, const Vec2& focus) {
  _time += dt;
  _crates.instances.clear();
  _barrels.instances.clear();
  for (const LootEntity& entity : _loot.entities()) {
    if (entity.kind == LootKind::CACHE || engine::distance(entity.pos2(), focus) > DRAW_R) continue;
    if (entity.kind == LootKind::CRATE) {
      _crates.instances.push_back({afloat(entity, entity.pos2(), CRATE_AFLOAT_M), {}});
    } else {
      _barrels.instances.push_back({place_barrel(entity, now), {}});
    }
  }
}

// Rocks in its own time.
Mat4 LootShow::afloat(const LootEntity& entity, const Vec2& at, double above) const {
  const double phase = entity.id % 97 * 0.731;
  const double bob = 0.18 * std::sin(1.7 * _time + phase);
  const Mat4 place = glm::translate(Mat4(1.0f), engine::on_sea(at, _ocean.height_at(at.x, at.y) + bob + above));
  const auto turn = [](const Mat4& from, double angle, const Vec3& axis) {
    return glm::rotate(from, static_cast<float>(angle), axis);
  };
  const Mat4 turned = turn(place, 3.0 * phase + 0.1 * _time, {0, 1, 0});
  return turn(turn(turned, 0.12 * std::sin(1.3 * _time + phase), {1, 0, 0}), 0.12 * std::cos(1.1 * _time + phase),
              {0, 0, 1});
}

// Thrown in an arc, then on its side, at last sinking.
Mat4 LootShow::place_barrel(const LootEntity& barrel, double now) const {
  const double thrown = engine::clamp((now - barrel.thrown_at) / THROW_S, 0.0, 1.0);
  const double arc = THROW_HEIGHT_M * std::sin(PI * thrown);
  const double sunk = SINKING_SPEED * std::max(0.0, now - (barrel.despawn_at - SINKING_S));
  const Vec2 at = glm::mix(barrel.thrown_from, barrel.pos2(), static_cast<float>(thrown));
  return glm::rotate(afloat(barrel, at, BARREL_AFLOAT_M + arc - sunk), static_cast<float>(PI / 2), Vec3(1, 0, 0));
}

}  // namespace kav
