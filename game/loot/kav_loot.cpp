#include "game/loot/kav_loot.h"

#include "engine/log.h"
#include "game/naval/kav_sim.h"
#include "game/world/kav_storm.h"
#include "game/world/random_place.h"

namespace kav {

namespace {

constexpr int ID_LIMIT = 65535;                 // ids travel as 16 bits
constexpr std::size_t ROOM_FOR_DYNAMIC = 1024;  // crates, and the barrels of some forty wrecks
constexpr std::size_t ROOM_FOR_NOTICES = 64;

constexpr double RIM_SHARE = 0.95;           // of the map's radius: crates stay inside
constexpr double FIRST_CRATES_SHARE = 0.88;  // of the map's radius
constexpr double PHASE_CRATES_SHARE = 0.8;   // of the next circle's radius,
constexpr double PHASE_CRATES_MIN_M = 40.0;  // but where that closes to a point they still need room
constexpr int CRATE_TRIES = 40;
constexpr double CRATE_FROM_ISLAND_M = 25.0;
constexpr double CRATE_FROM_CRATE_M = 80.0;
constexpr double CRATE_RADIUS_M = 6.0;
constexpr double CRATE_SPIN = 0.01;    // rad/s at most
constexpr double SHORT_PUSH_M = 1e-4;  // too short to tell a direction

// Barrels lie in a sunflower's spiral: however many there are, none is close to another.
constexpr double DROP_START_M = 4.0;
constexpr double DROP_SPREAD_M = 4.2;
constexpr double BARREL_RADIUS_M = 1.5;

constexpr double TOUCH_REACH_M = 60.0;  // from a ship's middle: more than half a hull and the pickup radius
constexpr double ROUNDING_S = 1e-6;     // what many small steps may lack of the looting time
constexpr double SUPPLY_FULL_REPEAT_S = 6.0;

}  // namespace

Loot::Loot(Sim& sim, const World& world, MatchEvents& events, engine::Random rng, const engine::Secret& secret)
    : _sim(sim), _world(world), _events(events), _rng(rng), _store(world.radius()), _looting_s(sim.ships().size()) {
  _store.reserve(_world.loot_anchors().size() + ROOM_FOR_DYNAMIC);
  _near.reserve(ROOM_FOR_DYNAMIC);
  _emptied.reserve(_world.loot_anchors().size());
  _overboard.reserve(4 * ItemList::room());
  _full_notices.reserve(ROOM_FOR_NOTICES);
  _glides.reserve(ROOM_FOR_DYNAMIC);
  // A replica rolls the same caches from the same seed. All else it hears from its server.
  add_caches();
  if (sim.role() == Role::REPLICA) return;
  _rng.hide(secret);
  for (int i = 0; i < sim.mode_cfg().crates_start; ++i) {
    scatter_crate(engine::Vec2(0.0f), FIRST_CRATES_SHARE * _world.radius(), Rules::crate_table(sim.mode(), -1));
  }
  events.phase_changed.connect<&Loot::on_phase_changed>(*this);
  events.looted.connect<&Loot::on_looted>(*this);
  events.eliminated.connect<&Loot::on_eliminated>(*this);
}

int Loot::put(LootEntity entity) {
  if (_store.find(entity.id)) _store.remove(entity.id);
  add(entity);
  return _store.all().back().id;
}

void Loot::add(LootEntity entity) {
  entity.best_level = clamp_level(Items::beacon_level(entity.items));
  entity.supply = std::all_of(entity.items.begin(), entity.items.end(),
                              [](const ItemRecord& item) { return is_supply(item.type); });
  _events.entity_spawned.emit(_store.add(entity));
}

bool Loot::may_add() const {
  if (_sim.role() == Role::REPLICA) return false;
  if (_sim.role() == Role::LOCAL || _store.next_id() < ID_LIMIT) return true;
  engine::log_error_once("loot ids", "kav_loot: out of ids, nothing more is dropped in this match");
  return false;
}

void Loot::add_caches() {
  for (const LootAnchor& anchor : _world.loot_anchors()) {
    LootEntity cache;
    cache.pos = anchor.pos;
    cache.items = Rules::roll_cache(anchor.kind, anchor.table, _rng);
    cache.cache_kind = anchor.kind;
    cache.island = anchor.island;
    cache.anchor_index = anchor.index;
    add(cache);
    ++_cache_count;
  }
}

void Loot::add_crate(const engine::Vec2& pos, LootTable table) {
  if (!may_add()) return;
  LootEntity crate;
  crate.kind = LootKind::CRATE;
  crate.pos = engine::on_sea(pos);
  crate.items = Rules::roll_cache(CacheKind::CRATE, table, _rng);
  crate.drift = polar(_rng.unit() * engine::TAU, 1.0);
  crate.spin = _rng.real(-CRATE_SPIN, CRATE_SPIN);
  add(crate);
  ++_crates_spawned;
}

void Loot::spawn_crate_at(const engine::Vec2& pos) {
  if (engine::is_finite(pos)) add_crate(pos, _sim.mode_cfg().table_crate);
}

// Where no try finds a clear place the last one serves: drifting brings the crate into the open.
void Loot::scatter_crate(const engine::Vec2& center, double radius, LootTable table) {
  engine::Vec2 pos = random_place(_rng, center, radius);
  for (int tries = 1; tries < CRATE_TRIES && !is_clear_for_crate(pos); ++tries) {
    pos = random_place(_rng, center, radius);
  }
  add_crate(pos, table);
}

bool Loot::is_clear_for_crate(const engine::Vec2& pos) {
  if (engine::distance(pos, engine::Vec2(0.0f)) > RIM_SHARE * _world.radius()) return false;
  if (_world.collide_circle(pos, CRATE_FROM_ISLAND_M) != engine::Vec2(0.0f)) return false;
  dynamic_near(pos, CRATE_FROM_CRATE_M, _near);
  return std::none_of(_near.begin(), _near.end(), [&](int id) { return _store.find(id)->kind == LootKind::CRATE; });
}

void Loot::on_phase_changed(const Storm& storm) {
  const ModeRow& row = _sim.mode_cfg();
  const double radius = std::max(PHASE_CRATES_MIN_M, PHASE_CRATES_SHARE * storm.next_radius());
  for (int i = 0; i < row.crates_per_phase && _crates_spawned < row.crates_total; ++i) {
    scatter_crate(storm.next_center(), radius, Rules::crate_table(_sim.mode(), storm.phase()));
  }
}

// What a ship can't use floats beside it.
void Loot::on_looted(const Looted& news) {
  _overboard.clear();
  if (news.results.empty()) _overboard.assign(news.items.begin(), news.items.end());
  // What lay in a cache, a crate or a barrel stays there; a prize has no such place.
  const bool from_deck = news.source == Source::BOARDING || news.source == Source::DEBUG;
  for (const LootResult& result : news.results) {
    _overboard.insert(_overboard.end(), result.dropped.begin(), result.dropped.end());
    if (result.left_behind && from_deck) _overboard.push_back(result.item);
  }
  if (!_overboard.empty()) spawn_drops(news.ship.pos2(), _overboard, &news.ship);
}

void Loot::on_eliminated(const Elimination& news) {
  if (news.how == Cause::BOARDED) return;  // the winner has it all
  ItemList cargo = Rules::all_items(news.victim.state);
  Rules::cap_early_prizes({cargo.begin(), cargo.size()}, _sim.mode(), _sim.match_time(),
                          news.killer ? &news.killer->state : nullptr);
  spawn_drops(news.victim.pos2(), cargo);
}

void Loot::spawn_drops(const engine::Vec2& pos, std::span<const ItemRecord> items, const Ship* dropper) {
  if (!engine::is_finite(pos)) return;
  const double first_angle = _rng.unit() * engine::TAU;
  for (std::size_t i = 0; i < items.size() && may_add(); ++i) {
    const double number = static_cast<double>(i);
    const double distance = DROP_START_M + DROP_SPREAD_M * std::sqrt(number + 0.5);
    const engine::Vec2 place = pos + polar(first_angle + number * GOLDEN_ANGLE, distance);

    LootEntity barrel;
    barrel.kind = LootKind::BARREL;
    barrel.pos = engine::on_sea(place + _world.collide_circle(place, BARREL_RADIUS_M));
    barrel.items = {items[i]};
    barrel.thrown_from = pos;
    barrel.thrown_at = _sim.match_time();
    barrel.despawn_at = _sim.match_time() + LOOT.barrel_despawn;
    if (dropper) {
      barrel.dropper = dropper->id();
      barrel.ignores_dropper = true;
      barrel.ignore_until = _sim.match_time() + LOOT.barrel_ignore_s;
    }
    add(barrel);
  }
}

// --- questions --------------------------------------------------------------------------------------------

void Loot::entities_near(const engine::Vec2& pos, double r, std::vector<int>& out) const {
  out.clear();
  _store.caches_near(pos, r, out);
  _store.dynamic_near(pos, r, out);
}

void Loot::dynamic_near(const engine::Vec2& pos, double r, std::vector<int>& out) const {
  out.clear();
  _store.dynamic_near(pos, r, out);
}

void Loot::claim(int id, int ship_id) {
  if (LootEntity* entity = _store.find(id)) entity->claimed_by = ship_id;
}

bool Loot::can_take(const LootEntity& entity, const Ship& ship) const {
  if (entity.only_for >= 0 && entity.only_for != ship.id()) return false;
  if (entity.kind != LootKind::BARREL) return true;
  return !entity.ignores(ship.id()) && Rules::would_apply(ship.state, entity.items[0]);
}

double Loot::progress_of(const Ship& ship) const { return _looting_s[ship.id()] / LOOT.cache_time; }

// --- the step ---------------------------------------------------------------------------------------------

void Loot::tick(double dt) {
  if (_sim.role() == Role::REPLICA) return;
  move_dynamic(dt);
  for (Ship* ship : _sim.alive_ships()) {
    if (ship->can_act()) {
      take_touched(*ship);
      loot_caches(*ship, dt);
    } else {
      cancel_looting(*ship);
    }
  }
}

void Loot::move_dynamic(double dt) {
  const std::vector<int>& ids = _store.dynamic_ids();
  for (std::size_t i = ids.size(); i-- > 0;) {  // from the end, since barrels go away meanwhile
    LootEntity& entity = *_store.find(ids[i]);
    if (entity.kind == LootKind::CRATE) {
      drift_crate(entity, dt);
    } else if (_sim.match_time() >= entity.despawn_at) {
      _store.remove(entity.id);
    } else if (entity.ignores_dropper) {
      watch_dropper(entity);
    }
  }
}

void Loot::drift_crate(LootEntity& crate, double dt) {
  engine::Vec2 drift = engine::exact::turned(crate.drift, crate.spin * dt);
  engine::Vec2 pos = crate.pos2() + drift * static_cast<float>(LOOT.crate_drift * dt);
  const engine::Vec2 push = _world.collide_circle(pos, CRATE_RADIUS_M);
  if (push != engine::Vec2(0.0f)) {
    const bool is_short = engine::length_squared(push) <= SHORT_PUSH_M * SHORT_PUSH_M;
    drift = is_short ? -drift : glm::reflect(drift, engine::normalized(push));
    pos += push;
  }
  if (engine::distance(pos, engine::Vec2(0.0f)) > RIM_SHARE * _world.radius()) drift = -engine::normalized(pos);
  crate.drift = drift;
  _store.move(crate, pos);
}

void Loot::watch_dropper(LootEntity& barrel) {
  const Ship& dropper = *_sim.ship_by_id(barrel.dropper);
  if (engine::distance(barrel.pos2(), dropper.pos2()) >= LOOT.barrel_ignore_r) barrel.dropper_was_far = true;
  barrel.ignores_dropper = !barrel.dropper_was_far || _sim.match_time() < barrel.ignore_until;
}

// --- how ships take it --------------------------------------------------------------------------------------

void Loot::take_touched(Ship& ship) {
  dynamic_near(ship.pos2(), TOUCH_REACH_M, _near);
  if (_near.empty()) return;

  const std::array<engine::Vec2, 3> keel = ship.keel_circles();
  const double reach = ship.radius() + LOOT.pickup_radius;
  std::erase_if(_near, [&](int id) {
    const engine::Vec2 pos = _store.find(id)->pos2();
    return std::none_of(keel.begin(), keel.end(),
                        [&](const engine::Vec2& circle) { return engine::distance(pos, circle) <= reach; });
  });
  std::sort(_near.begin(), _near.end());  // the oldest first
  for (const int id : _near) {
    const LootEntity* entity = _store.find(id);
    if (!entity || !ship.afloat()) continue;  // whoever hears of the one before may have changed that
    if (can_take(*entity, ship)) {
      fetch(id, ship);
    } else if (entity->supply && entity->kind == LootKind::BARREL && !entity->ignores(ship.id())) {
      notice_full(*entity, ship);
    }
  }
}

void Loot::loot_caches(Ship& ship, double dt) {
  _near.clear();
  if (std::abs(ship.speed) < LOOT.cache_stop_speed) _store.caches_near(ship.pos2(), LOOT.cache_radius, _near);
  std::erase_if(_near, [&](int id) { return !can_take(*_store.find(id), ship); });
  if (_near.empty()) return cancel_looting(ship);

  double& looting_s = _looting_s[ship.id()];
  looting_s += dt;
  if (looting_s < LOOT.cache_time - ROUNDING_S) return _events.loot_progress.emit(ship, progress_of(ship));
  looting_s = 0.0;
  _events.loot_progress.emit(ship, 1.0);
  std::sort(_near.begin(), _near.end());
  take(_near, ship, Source::CACHE);
}

void Loot::cancel_looting(Ship& ship) {
  double& looting_s = _looting_s[ship.id()];
  if (looting_s == 0.0) return;
  looting_s = 0.0;
  _events.loot_progress.emit(ship, 0.0);
}

void Loot::fetch(int id, Ship& ship) {
  constexpr engine::ByKind<LootKind, Source> SOURCES{Source::CACHE, Source::CRATE, Source::BARREL};
  if (const LootEntity* entity = _store.find(id)) take({&id, 1}, ship, SOURCES[entity->kind]);
}

// Everything leaves the sea before the first item reaches the ship, so nobody who hears of it can take it again.
// What is too much for one load stays for the next.
void Loot::take(std::span<const int> ids, Ship& ship, Source source) {
  engine::FixedList<LootEntity, ItemList::room() / CacheItems::room()> taken;
  ItemList items;
  engine::FixedList<engine::Vec2, ItemList::room()> places;  // where each item lay
  for (const int id : ids.first(std::min(ids.size(), taken.room()))) {
    taken.push_back(_store.remove(id));
    if (source == Source::CACHE) _emptied.push_back(id);
    for (const ItemRecord& item : taken.back().items) {
      items.push_back(item);
      places.push_back(taken.back().pos2());
    }
  }

  const std::span<const LootResult> results = _sim.give_items(ship, items, source);
  for (std::size_t i = 0; i < results.size(); ++i) {
    if (results[i].left_behind) spawn_drops(places[i], {&results[i].item, 1}, &ship);
  }
  for (const LootEntity& entity : taken) _events.entity_looted.emit(entity, &ship);
}

void Loot::notice_full(const LootEntity& barrel, Ship& ship) {
  std::erase_if(_full_notices, [&](const FullNotice& notice) { return _sim.match_time() >= notice.until; });
  const auto is_known = [&](const FullNotice& notice) {
    return notice.entity == barrel.id && notice.ship == ship.id();
  };
  if (std::any_of(_full_notices.begin(), _full_notices.end(), is_known)) return;
  _full_notices.push_back({barrel.id, ship.id(), _sim.match_time() + SUPPLY_FULL_REPEAT_S});
  _events.supply_full.emit(barrel, ship);
}

}  // namespace kav
