#include "game/loot/show/cache_show.h"

#include <glm/gtc/matrix_transform.hpp>

#include "game/presentation/show/fx_recipes.h"
#include "game/presentation/show/magnification.h"
#include "game/world/show/huts.h"

namespace kav {
namespace {

using engine::Mat4;
using engine::Vec2;
using engine::Vec3;

constexpr double CHEST_RANGE_M = 520.0, HUT_RANGE_M = 1700.0;
constexpr double BEHIND_M = 30.0;  // the camera: from there shadows still fall into view
constexpr double LID_OPEN_DEG = -105.0, DOOR_OPEN_DEG = -115.0, DOOR_OPEN_S = 0.5;
constexpr double CHEST_SUNK_M = 0.05;

// A looted chest crouches, hops open with a burst, lands and vanishes in a puff.
constexpr double HOP_S = 0.1, LANDING_S = 0.42, VANISHING_S = 0.55, POOF_S = 0.6, GONE_S = 0.95;

Mat4 chest_moved(double seconds) {
  const auto share = [seconds](double from, double to) {
    return engine::clamp((seconds - from) / (to - from), 0.0, 1.0);
  };
  const auto moved = [](double lift, double yaw, double tilt, const Vec3& scale) {
    const Mat4 turned =
        glm::rotate(glm::translate(Mat4(1.0f), Vec3(0.0, lift, 0.0)), static_cast<float>(yaw), {0, 1, 0});
    return glm::scale(glm::rotate(turned, static_cast<float>(tilt), {1, 0, 0}), scale);
  };
  if (seconds < HOP_S) {
    const double crouched = share(0.0, HOP_S);
    return moved(0.0, 0.0, 0.0, Vec3(1.0 + 0.14 * crouched, 1.0 - 0.2 * crouched, 1.0 + 0.14 * crouched));
  }
  if (seconds < LANDING_S) {
    const double way = share(HOP_S, LANDING_S), up = std::sin(engine::PI * way);
    return moved(0.75 * up, 0.0, 0.12 * std::sin(engine::TAU * way),
                 Vec3(1.0 - 0.08 * up, 1.0 + 0.16 * up, 1.0 - 0.08 * up));
  }
  if (seconds < VANISHING_S) {
    const double squashed = std::sin(engine::PI * share(LANDING_S, VANISHING_S));
    return moved(0.0, 0.0, 0.0, Vec3(1.0 + 0.1 * squashed, 1.0 - 0.14 * squashed, 1.0 + 0.1 * squashed));
  }
  const double way = share(VANISHING_S, GONE_S), left = 1.0 - engine::smoothstep(0.0, 1.0, way);
  return moved(0.25 * std::sin(engine::PI * way), 2.2 * way, 0.0, Vec3(std::max(left, 0.0001)));
}

FxRecipe poof() {
  return {.parts = {{.look = FxLook::SMOKE,
                     .amount = 8,
                     .from = engine::Emission::From::BALL,
                     .extent = Vec3(0.4f),
                     .spread = 90.0,
                     .speed = {1.5, 3.5},
                     .gravity = fx_recipes::WIND * 0.5f + Vec3(0.0f, 0.6f, 0.0f),
                     .damping = {3.0, 4.0},
                     .scale = {1.6, 2.4},
                     .scale_curve = {{0.0f, 0.4f}, {0.25f, 1.0f}, {1.0f, 1.5f}},
                     .angle = {-60.0, 60.0},
                     .ramp = {{0.0f, {1.0f, 0.98f, 0.94f, 0.95f}},
                              {0.45f, {0.96f, 0.92f, 0.84f, 0.55f}},
                              {1.0f, {0.93f, 0.88f, 0.8f, 0.0f}}}},
                    {.look = FxLook::STAR,
                     .amount = 8,
                     .life = 0.7,
                     .explosiveness = 0.9,
                     .spread = 70.0,
                     .speed = {2.0, 4.0},
                     .gravity = {0.0f, -1.0f, 0.0f},
                     .scale = {0.25, 0.45},
                     .scale_curve = {{0.0f, 1.0f}, {1.0f, 0.0f}}}},
          .radius = 4.0};
}

engine::Color color_of(int level) { return loot_color(level, level == 0); }

// A part that turns about its hinge.
Mat4 opened(const Mat4& whole, const Vec3& hinge, double degrees, const Vec3& axis) {
  return glm::rotate(glm::translate(whole, hinge), static_cast<float>(engine::radians(degrees)), axis);
}

}  // namespace

CacheShow::CacheShow(engine::Scene& scene, Mode mode, const World& world, const Loot& loot, const LootMeshes& meshes,
                     Fx& fx)
    : _scene(scene),
      _loot(loot),
      _fx(fx),
      _chests(scene.root.make<engine::InstancesNode>("Chests", meshes.chest)),
      _lids(scene.root.make<engine::InstancesNode>("Lids", meshes.lid)),
      _huts(scene.root.make<engine::InstancesNode>("Huts", meshes.hut)),
      _doors(scene.root.make<engine::InstancesNode>("Doors", meshes.door)),
      _bursts(fx, fx_recipes::chest(), 4),
      _poofs(fx, poof(), 4) {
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

void CacheShow::listen(MatchEvents& events) { events.entity_looted.connect<&CacheShow::on_looted>(*this); }

void CacheShow::on_looted(const LootEntity& entity, Ship*) {
  const auto cache = std::ranges::find(_caches, entity.id, &Cache::id);
  if (cache == _caches.end()) return;
  cache->looted_s = 0.0;
  cache->level = entity.supply ? 0 : entity.best_level;
}

void CacheShow::frame(double dt) {
  const engine::CameraView& camera = _scene.camera;
  const double reach = _reach * magnification(camera);
  for (engine::InstancesNode* node : {&_chests, &_lids, &_huts, &_doors}) node->instances.clear();
  for (Cache& cache : _caches) {
    const double before = std::exchange(cache.looted_s, cache.looted_s + dt);
    const Vec3 way = Vec3(cache.place[3]) - camera.pos;
    if (glm::length(way) > reach * (cache.chest ? CHEST_RANGE_M : HUT_RANGE_M)) continue;
    if (glm::dot(way, camera.forward) < -BEHIND_M) continue;
    const double looted_s = _loot.entity(cache.id) ? 0.0 : cache.looted_s;
    if (cache.chest) {
      const auto comes = [&](double at) { return before < at && looted_s >= at; };
      if (comes(HOP_S)) burst(cache);
      if (comes(POOF_S)) vanish(cache);
      add_chest(cache, looted_s);
    } else {
      add_hut(cache.place, looted_s);
    }
  }
}

void CacheShow::burst(const Cache& cache) {
  constexpr std::array<double, 5> COINS{0.5, 0.5, 0.625, 0.75, 1.0}, GLITTER{0.4, 0.4, 0.6, 0.8, 1.0};
  FxEffect* const burst = _bursts.take(Vec3(cache.place[3]) + Vec3(0.0f, 0.7f, 0.0f));
  if (!burst) return;
  const auto row = static_cast<std::size_t>(cache.level);
  for (const std::size_t part : {0, 2, 4, 6}) burst->part(part).color = color_of(cache.level);
  burst->send(1, COINS[row]);
  burst->send(2, GLITTER[row]);
  burst->send(4, GLITTER[row]);
  burst->show_part(5, cache.level >= MAX_LEVEL);
  for (const std::size_t part : {2, 3, 4}) burst->show_part(part, !_fx.quality().lite_chests);
  burst->start();
}

void CacheShow::vanish(const Cache& cache) {
  FxEffect* const puff = _poofs.take(Vec3(cache.place[3]) + Vec3(0.0f, 0.5f, 0.0f));
  if (!puff) return;
  puff->part(1).color = color_of(cache.level);
  puff->start();
}

void CacheShow::add_chest(const Cache& cache, double looted_s) {
  if (looted_s >= GONE_S) return;
  const Mat4 chest = cache.place * chest_moved(looted_s);
  const double open = engine::smoothstep(HOP_S, LANDING_S, looted_s);
  _chests.instances.push_back({chest, {}});
  _lids.instances.push_back({opened(chest, LootMeshes::CHEST_HINGE, LID_OPEN_DEG * open, {1, 0, 0}), {}});
}

void CacheShow::add_hut(const Mat4& place, double looted_s) {
  const double open = engine::smoothstep(0.0, DOOR_OPEN_S, looted_s);
  _huts.instances.push_back({place, {}});
  _doors.instances.push_back({opened(place, LootMeshes::HUT_HINGE, DOOR_OPEN_DEG * open, {0, 1, 0}), {}});
}

}  // namespace kav
