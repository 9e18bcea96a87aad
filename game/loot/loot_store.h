// What lies about in a match: the entities themselves, by id, by age and by place.
//
// Asking allocates nothing, adding and removing nothing once the store has held as much as it ever will.
// References to entities are good until one is next added or removed.
#pragma once

#include <vector>

#include "game/loot/loot_grid.h"
#include "game/rules/kav_items.h"

namespace kav {

enum class LootKind { CACHE, CRATE, BARREL };

struct LootEntity {
  int id = 0;  // from 1, never reused in a match
  LootKind kind = LootKind::CACHE;
  engine::Vec3 pos{0.0f};
  CacheItems items;  // a barrel holds one
  int best_level = 1;
  bool supply = false;  // holds nothing but supplies
  int claimed_by = -1;  // the bot that is on its way; −1: nobody
  int only_for = -1;    // the ship that alone may take it; −1: any
  // caches
  CacheKind cache_kind = CacheKind::CHEST;
  int island = -1, anchor_index = -1;
  // crates
  engine::Vec2 drift{0.0f};  // unit vector
  double spin = 0.0;         // by which it turns, rad/s
  // barrels
  int dropper = -1;              // the ship that left it behind; −1: none
  bool ignores_dropper = false;  // which may take it only after a while, and once it has been away
  bool dropper_was_far = false;
  double ignore_until = 0.0, despawn_at = engine::INF;  // match seconds. A replica is told when one is gone
  double thrown_at = -engine::INF;
  engine::Vec2 thrown_from{0.0f};

  engine::Vec2 pos2() const { return {pos.x, pos.z}; }
  bool ignores(int ship_id) const { return ignores_dropper && dropper == ship_id; }
};

class LootStore {
 public:
  explicit LootStore(double map_radius);
  void reserve(std::size_t room);

  const std::vector<LootEntity>& all() const { return _entities; }  // oldest first
  const std::vector<int>& dynamic_ids() const { return _dynamic; }  // crates and barrels, oldest first
  LootEntity* find(int id) { return is_live(id) ? &_entities[_index[id]] : nullptr; }
  const LootEntity* find(int id) const { return is_live(id) ? &_entities[_index[id]] : nullptr; }

  int next_id() const { return static_cast<int>(_index.size()); }
  // Gives it the next id, unless it has one that a server gave it. Its place must be finite.
  LootEntity& add(LootEntity entity);
  LootEntity remove(int id);
  void move(LootEntity& entity, const engine::Vec2& to);

  // These append the ids of what lies within r, in no special order.
  void caches_near(const engine::Vec2& pos, double r, std::vector<int>& out) const { _cache_grid.near(pos, r, out); }
  void dynamic_near(const engine::Vec2& pos, double r, std::vector<int>& out) const { _dynamic_grid.near(pos, r, out); }

 private:
  bool is_live(int id) const { return id > 0 && id < next_id() && _index[id] >= 0; }
  LootGrid& grid_of(const LootEntity& entity) { return entity.kind == LootKind::CACHE ? _cache_grid : _dynamic_grid; }

  std::vector<LootEntity> _entities;
  std::vector<int> _index;  // by id: where in _entities, −1 for what is gone. No entity has the id 0
  std::vector<int> _dynamic;
  LootGrid _cache_grid, _dynamic_grid;  // apart, since a ship under way asks for the second alone
};

}  // namespace kav
