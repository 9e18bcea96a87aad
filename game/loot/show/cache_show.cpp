#include "game/loot/show/cache_show.h"

#include <glm/gtc/matrix_transform.hpp>

#include "game/world/show/huts.h"
#include "game/world/show/magnification.h"

namespace kav {
namespace {

using engine::Mat4;
using engine::Vec2;
using engine::Vec3;

constexpr double CHEST_RANGE_M = 520.0, HUT_RANGE_M = 1700.0;
constexpr double BEHIND_M = 30.0;  // the camera: from there shadows still fall into view
constexpr double OPENING_S = 0.5, LID_OPEN_DEG = -105.0, DOOR_OPEN_DEG = -115.0;

constexpr double CHEST_SUNK_M = 0.05;

}  // namespace

bool cache_has_chest(Mode mode, CacheKind kind, int anchor_index) {
  if (kind == CacheKind::LARGE) return mode_row(mode).tutorial || anchor_index % 3 != 0;
  return kind == CacheKind::CHEST;
}

CacheShow::CacheShow(engine::Scene& scene, Mode mode, const World& world, const Loot& loot, const LootMeshes& meshes)
    : _scene(scene),
      _loot(loot),
      _chests(scene.root.make<engine::InstancesNode>("Chests", meshes.chest)),
      _lids(scene.root.make<engine::InstancesNode>("Lids", meshes.lid)),
      _huts(scene.root.make<engine::InstancesNode>("Huts", meshes.hut)),
      _doors(scene.root.make<engine::InstancesNode>("Doors", meshes.door)) {
  for (const LootAnchor& anchor : world.loot_anchors()) {
    const bool chest = cache_has_chest(mode, anchor.kind, anchor.index);
    const Vec2 at = engine::flat(anchor.pos);
    const double height = chest ? anchor.pos.y - CHEST_SUNK_M : hut_height(world, at);
    engine::Node3 node;
    node.place(engine::on_sea(at, height), engine::exact::yaw_of(anchor.facing));
    _caches.push_back({anchor.index + 1, chest, node.local});
  }
  for (engine::InstancesNode* node : {&_chests, &_lids, &_huts, &_doors}) {
    node->casts_shadow = true;
    node->instances.reserve(_caches.size());
  }
}

void CacheShow::frame(double dt) {
  const engine::CameraView& camera = _scene.camera;
  const double reach = _reach * magnification(camera);
  for (engine::InstancesNode* node : {&_chests, &_lids, &_huts, &_doors}) node->instances.clear();
  for (Cache& cache : _caches) {
    const bool looted = !_loot.entity(cache.id);
    cache.open = engine::move_toward(cache.open, looted ? 1.0 : 0.0, dt / OPENING_S);
    const Vec3 way = Vec3(cache.place[3]) - camera.pos;
    if (glm::length(way) > reach * (cache.chest ? CHEST_RANGE_M : HUT_RANGE_M)) continue;
    if (glm::dot(way, camera.forward) < -BEHIND_M) continue;
    const double open = engine::smoothstep(0.0, 1.0, cache.open);
    const auto part = [&](const Vec3& hinge, double degrees, const Vec3& axis) {
      return glm::rotate(glm::translate(cache.place, hinge), static_cast<float>(engine::radians(degrees)), axis);
    };
    if (cache.chest) {
      _chests.instances.push_back({cache.place, {}});
      _lids.instances.push_back({part(LootMeshes::CHEST_HINGE, LID_OPEN_DEG * open, {1, 0, 0}), {}});
    } else {
      _huts.instances.push_back({cache.place, {}});
      _doors.instances.push_back({part(LootMeshes::HUT_HINGE, DOOR_OPEN_DEG * open, {0, 1, 0}), {}});
    }
  }
}

}  // namespace kav
