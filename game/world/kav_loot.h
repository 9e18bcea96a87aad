// Caches on the islands, crates and barrels on the water, and how ships take them.
#pragma once

#include <vector>

#include "engine/random.h"
#include "engine/signal.h"
#include "game/core/kav_items.h"
#include "game/core/match_cues.h"
#include "game/world/kav_storm.h"
#include "game/world/kav_world.h"

namespace kav {

class Sim;
class Ship;

enum class LootKind { CACHE, CRATE, BARREL };

struct LootEntity {
  int id = 0;  // from 1, never reused in a match
  LootKind kind = LootKind::CACHE;
  engine::Vec3 pos{0.0f};
  CacheItems items;
  int best_level = 1;
  bool supply = false;  // holds nothing but supplies
  bool looted = false;
  int claimed_by = -1;      // the bot that is on its way; −1: nobody
  double spawned_at = 0.0;  // loot clock
  // caches
  CacheKind cache_kind = CacheKind::CHEST;
  int island = -1, anchor_index = -1;
  // crates
  engine::Vec2 drift{0.0f};
  double spin = 0.0;
  // barrels
  int dropper = -1;  // may not take it yet; −1: nobody
  bool dropper_was_far = false;
  double ignore_until = 0.0, despawn_at = 0.0;
  engine::Vec2 thrown_from{0.0f};

  engine::Vec2 pos2() const { return {pos.x, pos.z}; }
};

// Entities are named by id. A pointer is good until loot is next added or removed.
class Loot : public engine::Listener {
 public:
  Loot(Mode mode, const World& world, engine::Random rng);
  // Rolls the caches, which is the generator's first use, and lays out the first crates.
  void setup(Sim& sim, Storm& storm, MatchCues& cues);

  void tick(double dt);
  // One barrel an item, around a place. The dropper, if any, can't take them back at once.
  void spawn_drops(const engine::Vec2& pos, std::span<const ItemRecord> items, const Ship* dropper = nullptr);
  void spawn_crate_at(const engine::Vec2& pos);

  const std::vector<LootEntity>& entities() const;
  LootEntity* entity(int id);  // nullptr when it is gone
  // The ids of what lies within r, in a list of the caller's. Nothing is allocated once it has grown.
  void entities_near(const engine::Vec2& pos, double r, std::vector<int>& out) const;
  void dynamic_near(const engine::Vec2& pos, double r, std::vector<int>& out) const;  // crates and barrels only
  int cache_count() const;                                                            // caches have the ids 1 to this

  void claim(int id, int ship_id);  // −1 releases
  bool can_take(const LootEntity& entity, const Ship& ship) const;
  double progress_of(const Ship& ship) const;  // of looting a cache, 0 to 1

  engine::Signal<const LootEntity&> entity_spawned;
  engine::Signal<const LootEntity&, Ship&> entity_looted;
  engine::Signal<Ship&, double> loot_progress;
  engine::Signal<const LootEntity&, Ship&> supply_full;  // a ship touches a supply that it has no room for
};

}  // namespace kav
