#include "game/loot/loot_store.h"

namespace kav {

namespace {

constexpr int GONE = -1;
constexpr std::size_t ROOM_FOR_IDS = 65536;  // more than a match gives out

}  // namespace

LootStore::LootStore(double map_radius) : _index{GONE}, _cache_grid(map_radius), _dynamic_grid(map_radius) {}

void LootStore::reserve(std::size_t room) {
  _entities.reserve(room);
  _index.reserve(ROOM_FOR_IDS);
  _dynamic.reserve(room);
  _cache_grid.reserve(room);
  _dynamic_grid.reserve(room);
}

LootEntity& LootStore::add(LootEntity entity) {
  if (entity.id == 0) entity.id = next_id();
  if (entity.id >= next_id()) _index.resize(static_cast<std::size_t>(entity.id) + 1, GONE);
  _index[entity.id] = static_cast<int>(_entities.size());
  if (entity.kind != LootKind::CACHE) _dynamic.push_back(entity.id);
  grid_of(entity).add(entity.id, entity.pos2());
  return _entities.emplace_back(entity);
}

LootEntity LootStore::remove(int id) {
  const std::size_t at = _index[id];
  const LootEntity entity = _entities[at];
  grid_of(entity).remove(id, entity.pos2());
  if (entity.kind != LootKind::CACHE) std::erase(_dynamic, id);
  _entities.erase(_entities.begin() + _index[id]);
  _index[id] = GONE;
  for (std::size_t i = at; i < _entities.size(); ++i) _index[_entities[i].id] = static_cast<int>(i);
  return entity;
}

void LootStore::move(LootEntity& entity, const engine::Vec2& to) {
  grid_of(entity).move(entity.id, entity.pos2(), to);
  entity.pos = engine::on_sea(to, entity.pos.y);
}

}  // namespace kav
