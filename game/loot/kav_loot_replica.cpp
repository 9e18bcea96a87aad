// The loot of a replica. It has the caches from the match's seed; of all else its server tells.

#include "game/loot/kav_loot.h"
#include "game/naval/kav_sim.h"

namespace kav {
namespace {

constexpr double GLIDE_EASE_S = 0.6;     // in which a crate goes most of the way to where it should be
constexpr double GLIDE_PREDICT_S = 6.0;  // longer than it takes until a crate is told of again
constexpr double GLIDE_SNAP_M = 60.0;    // too far to glide
constexpr double PACE_FROM_S = 0.5;      // places nearer in time don't tell how fast a crate drifts
constexpr double ROUNDED_M_PER_S = 0.1;  // what rounded places may add to that

constexpr double TOLD_ANEW_S = 4.0;  // in which a server has told of all loot around a captain, on a bad link too

}  // namespace

// Without a word to anybody: nobody here saw it happen.
void Loot::apply_looted_bitset(std::span<const std::uint8_t> bits) {
  for (int id = 1; id <= _cache_count && id / 8 < std::ssize(bits); ++id) {
    if ((bits[id / 8] >> id % 8 & 1) != 0) net_remove(id);
  }
  _doubtful = _store.dynamic_ids();
  _doubtful_s = TOLD_ANEW_S;
}

void Loot::net_add(const LootEntity& entity) {
  std::erase(_doubtful, entity.id);
  if (entity.id <= 0 || _store.find(entity.id)) return;
  std::erase_if(_glides, [&](const Glide& old) { return old.crate == entity.id; });  // gone and back within a step
  if (entity.kind == LootKind::CRATE) _glides.push_back({.crate = entity.id, .told = entity.pos2()});
  add(entity);
}

void Loot::net_looted(int id, Ship* ship) {
  if (_store.find(id)) _events.entity_looted.emit(_store.remove(id), ship);
}

void Loot::net_remove(int id) {
  if (_store.find(id)) _store.remove(id);
}

void Loot::net_supply_full(Ship& ship, Supply kind) {
  _events.supply_full.emit({.kind = LootKind::BARREL, .items = {Items::make(item_of(kind), 1)}, .supply = true}, ship);
}

void Loot::set_local_progress(Ship& ship, double progress) {
  const double looting_s = progress * LOOT.cache_time;
  if (std::exchange(_looting_s[ship.id()], looting_s) != looting_s) _events.loot_progress.emit(ship, progress);
}

void Loot::net_move(int id, const engine::Vec2& pos) {
  const auto glide = std::ranges::find(_glides, id, &Glide::crate);
  LootEntity* crate = _store.find(id);
  if (glide == _glides.end() || !crate) return;
  engine::Vec2 velocity(0.0f);
  if (glide->age_s >= PACE_FROM_S) velocity = (pos - glide->told) / static_cast<float>(glide->age_s);
  const double fastest = 2.0 * LOOT.crate_drift + ROUNDED_M_PER_S;
  if (engine::length_squared(velocity) > fastest * fastest) velocity = engine::Vec2(0.0f);  // an island was in its way
  *glide = {.crate = id, .told = pos, .velocity = velocity};
  if (engine::distance(crate->pos2(), pos) > GLIDE_SNAP_M) _store.move(*crate, pos);
}

void Loot::replica_tick(double dt) {
  _doubtful_s -= dt;
  if (!_doubtful.empty() && _doubtful_s <= 0.0) {
    for (const int id : std::exchange(_doubtful, {})) net_remove(id);
  }
  std::erase_if(_glides, [&](const Glide& glide) { return !_store.find(glide.crate); });
  for (Glide& glide : _glides) {
    glide.age_s += dt;
    LootEntity& crate = *_store.find(glide.crate);
    const engine::Vec2 goal = glide.told + glide.velocity * static_cast<float>(std::min(glide.age_s, GLIDE_PREDICT_S));
    _store.move(crate, crate.pos2() + (goal - crate.pos2()) * static_cast<float>(dt / GLIDE_EASE_S));
  }
}

}  // namespace kav
