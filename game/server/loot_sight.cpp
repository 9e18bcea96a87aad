#include "game/server/loot_sight.h"

#include "game/net/net_config.h"

namespace kav {
namespace {

constexpr int LOOK_EVERY = 30, CRATES_EVERY = 75;  // steps

bool is_near(const engine::Vec2& pos, const engine::Vec2& from) {
  return engine::length_squared(pos - from) <= NET.loot_interest_m * NET.loot_interest_m;
}

}  // namespace

bool LootSight::forget(int id) {
  const auto known = std::ranges::lower_bound(_known, id);
  if (known == _known.end() || *known != id) return false;
  _known.erase(known);
  return true;
}

std::span<const int> LootSight::new_empty_caches(const Match& match, const engine::Vec2& from) {
  const std::vector<LootAnchor>& anchors = match.world.loot_anchors();
  _known_empty.resize(anchors.size());
  _new_empty.clear();
  for (const int id : match.loot.emptied()) {
    const auto place = static_cast<std::size_t>(id - 1);
    if (_known_empty[place] || !is_near(engine::flat(anchors[place].pos), from)) continue;
    _known_empty[place] = true;
    _new_empty.push_back(id);
  }
  return _new_empty;
}

void LootSight::look(const Match& match, std::span<const wire::CrateSpot> afloat, const engine::Vec2& from, int step,
                     wire::EventQueue& news) {
  if (step < _look_at) return;
  _look_at = step + LOOK_EVERY;
  const Loot& loot = match.loot;
  for (const int id : new_empty_caches(match, from)) news.push(step, wire::CacheLooted{id});
  std::erase_if(_known, [&](int id) {
    const bool gone = !loot.entity(id);
    if (gone) news.push(step, wire::EntityGone{id});
    return gone;
  });
  for (const auto& [id, pos] : afloat) {
    if (!is_near(pos, from)) continue;
    const auto place = std::ranges::lower_bound(_known, id);
    if (place != _known.end() && *place == id) continue;
    _known.insert(place, id);
    const LootEntity& entity = *loot.entity(id);
    news.push(step, wire::EntityAdded{id, entity.kind, entity.pos2(), entity.items, entity.dropper});
  }
}

std::span<const wire::CrateSpot> LootSight::crates(const Loot& loot, const engine::Vec2& from, int step) {
  _crates.clear();
  if (step < _crates_at) return {};
  _crates_at = step + CRATES_EVERY;
  for (const int id : _known) {
    const LootEntity* const entity = loot.entity(id);
    if (!entity || entity->kind != LootKind::CRATE) continue;
    if (is_near(entity->pos2(), from)) _crates.push_back({id, entity->pos2()});
  }
  return _crates;
}

}  // namespace kav
