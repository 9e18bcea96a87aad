#include "game/naval/kav_sim.h"

#include "engine/exact.h"
#include "game/loot/kav_loot.h"
#include "game/naval/kav_boarding.h"
#include "game/naval/kav_combat.h"
#include "game/world/kav_storm.h"
#include "game/world/kav_world.h"

namespace kav {

namespace {

constexpr std::array<std::string_view, 30> FIRST_WORDS{
    "Salty",         "Barnacle", "One-Eyed", "Mad",     "Red",       "Black",      "Stormy", "Crimson",
    "Snaggle-Tooth", "Peg-Leg",  "Rusty",    "Scurvy",  "Jolly",     "Grizzled",   "Briny",  "Sly",
    "Cutlass",       "Bilge",    "Grog",     "Sea-Dog", "Squid-Ink", "Hook-Hand",  "Lucky",  "Thunder",
    "Cannonball",    "Dread",    "Captain",  "Old",     "Wicked",    "Shark-Tooth"};
constexpr std::array<std::string_view, 30> LAST_WORDS{
    "Pete",    "Bill",   "Molly",   "Jack",   "Anne", "Tarrow",  "Flint", "Quellin", "Vosk",  "Wendle",
    "Pellick", "Silver", "Corvane", "Ostrel", "Nell", "Brennet", "Finn",  "Bess",    "Grace", "Barnaby",
    "Ned",     "Mary",   "Rosie",   "Otto",   "Ivy",  "Rook",    "Gus",   "Tess",    "Walt",  "Maeve"};
constexpr int NAME_TRIES = 40;

constexpr double BLOW_HEIGHT_M = 0.8;  // of a collision's point over the water

constexpr double REVIVED_CAPTAIN = 0.5;  // share of his strength after a boarding that a guard refused

SupplyAction action_of(Supply kind) { return SUPPLIES[index_of(kind)].action; }

}  // namespace

Sim::Sim(Mode mode, Role role, engine::Random rng) : _mode(mode), _role(role), _rng(rng) {}

void Sim::setup(World& world, Storm& storm, Combat& combat, Boarding& boarding, Loot& loot, const Models& models,
                MatchEvents& events) {
  _world = &world;
  _storm = &storm;
  _combat = &combat;
  _boarding = &boarding;
  _loot = &loot;
  _models = &models;
  _events = &events;
}

void Sim::spawn_ships(int count, const std::string& player_name) {
  const std::size_t n = static_cast<std::size_t>(count);
  // The places come first: they are the generator's first draws.
  const std::vector<SpawnPoint> places = _world->spawn_points(count, _rng);

  std::vector<std::string> names;
  _ships.reserve(n);  // ships never move in memory
  for (int id = 0; id < count; ++id) {
    ShipState record = id == 0 ? Rules::new_ship(id, player_name, Controller::PLAYER)
                               : Rules::new_ship(id, bot_name(names), Controller::BOT);
    record.l4_rule = l4_rule(_mode);
    _ships.emplace_back(std::move(record), *_models);
    _ships.back().teleport(places[static_cast<std::size_t>(id)].pos, places[static_cast<std::size_t>(id)].yaw);
    _alive.push_back(&_ships.back());
  }
  _player = &_ships.front();
  _stats.resize(n);
  _seats.resize(n);
  _hull_before.resize(n);
  _queue.reserve(n);
  _results.reserve(ItemList::room());
  _upgrades.reserve(4 * ItemList::room());
  _drops.reserve(4 * ItemList::room());
  _grid.emplace(map_radius(), SIM.grid_cell, count);
  _collisions.emplace(*_world, *_combat, *_grid, count);
  _grid->rebuild(_alive);
  view.reset(*_player, count);
  if (mode_cfg().tutorial) guard_lesson_ships();
}

std::string Sim::bot_name(std::vector<std::string>& used) {
  const auto pick = [&](const auto& words) { return words[_rng.bits() % words.size()]; };
  for (int i = 0; i < NAME_TRIES; ++i) {
    const std::string_view first = pick(FIRST_WORDS);
    std::string name = fmt::format("{} {}", first, pick(LAST_WORDS));
    if (std::find(used.begin(), used.end(), name) != used.end()) continue;
    return used.emplace_back(std::move(name));
  }
  return used.emplace_back(fmt::format("Ship {}", used.size()));
}

// --- the step -------------------------------------------------------------------------------------------

void Sim::tick(double dt) {
  _match_time += dt;
  for (Ship* ship : _alive) _hull_before[ship->id()] = ship->state.hull_hp;
  for (Ship* ship : _alive) ship->tick(dt);
  _grid->rebuild(_alive);
  for (const Blow& blow : _collisions->resolve(_alive, _match_time)) apply_blow(blow);

  const double dps = mode_cfg().storm ? _storm->damage_per_second() : 0.0;
  for (Ship* ship : _alive) {
    weather(*ship, dps, dt);
    hold_guard(*ship);
  }
  view.update();
}

void Sim::apply_blow(const Blow& blow) {
  if (!blow.other) {
    const double damage = is_lobby() ? 0.0 : Rules::island_collision_damage(blow.impact, &blow.ship->state);
    ++_counts.island_hits;
    _counts.island_damage += damage;
    strike(*blow.ship, nullptr, blow, damage);
    return;
  }
  Ship &a = *blow.ship, &b = *blow.other;
  const double to_a = is_lobby() ? 0.0 : Rules::ship_collision_damage(blow.impact, a.state, b.state);
  const double to_b = is_lobby() ? 0.0 : Rules::ship_collision_damage(blow.impact, b.state, a.state);
  ++_counts.ship_hits;
  _counts.ship_damage += to_a + to_b;
  strike(a, &b, blow, to_a);
  strike(b, &a, blow, to_b);
}

void Sim::strike(Ship& ship, Ship* other, const Blow& blow, double damage) {
  const bool sank = Rules::collision_hit(ship.state, damage, other && COLLISION.mark_combat_ship);
  _events->collided.emit({.ship = ship,
                          .other = other,
                          .speed = blow.impact,
                          .damage = damage,
                          .pos = engine::on_sea(blow.pos, BLOW_HEIGHT_M)});
  if (sank) eliminate(ship, other, Cause::WRECKED);
}

// Storm, timers and supplies of one ship.
void Sim::weather(Ship& ship, double dps, double dt) {
  const bool inside = is_in_storm(ship);
  Rules::tick_timers(ship.state, dt, ship.cutting);
  if (inside && dps > 0.0) {
    const double before = ship.state.hull_hp;
    const bool sank = Rules::storm_damage(ship.state, dps, dt);
    _counts.storm_damage += before - ship.state.hull_hp;
    if (sank) eliminate(ship, nullptr, Cause::STORM);
  }
  Rules::regen(ship.state, dt, inside);
  if (ship.state.use_kind) tick_supply(ship, dt);
}

bool Sim::is_in_storm(const Ship& ship) const { return mode_cfg().storm && _storm->is_inside_storm(ship.pos2()); }

double Sim::decision_interval(const Ship& ship) const {
  const auto near = [&](const engine::Vec2& pos) {
    return engine::length_squared(pos - ship.pos2()) <= LOD.bot_near_r * LOD.bot_near_r;
  };
  const bool watched =
      _role == Role::SERVER
          ? std::any_of(_alive.begin(), _alive.end(),
                        [&](const Ship* other) { return is_human_seat(*other) && near(other->pos2()); })
          : near(view.focus_pos());
  return 1.0 / (watched ? BOT.decision_hz_near : BOT.decision_hz_far);
}

// --- eliminations -------------------------------------------------------------------------------------------

bool Sim::eliminate(Ship& victim, Ship* killer, Cause how) {
  if (!victim.afloat() || is_lobby() || _role == Role::REPLICA || guard_refuses(victim, how)) {
    return false;
  }
  const auto queued = std::find_if(_queue.begin(), _queue.end(), [&](const Queued& q) { return q.victim == &victim; });
  if (queued == _queue.end()) {
    _queue.push_back({&victim, killer, how, _hull_before[victim.id()]});
  } else if (how == Cause::BOARDED && queued->how != Cause::BOARDED) {
    queued->how = how;
    queued->killer = killer;
  }
  return true;
}

void Sim::resolve() {
  if (_queue.empty()) return;
  std::sort(_queue.begin(), _queue.end(), [](const Queued& a, const Queued& b) {
    return a.hp != b.hp ? a.hp < b.hp : a.victim->id() < b.victim->id();
  });
  for (const Queued& entry : _queue) {
    if (!entry.victim->afloat()) continue;  // taken out of play meanwhile
    if (_alive.size() > 1) {
      apply_elimination(entry);
    } else {  // somebody has to win
      entry.victim->state.hull_hp = std::max(entry.victim->state.hull_hp, 1.0);
    }
  }
  _queue.clear();
  name_winner();
  view.update();
}

void Sim::apply_elimination(const Queued& entry) {
  Ship& victim = *entry.victim;
  victim.state.alive = false;
  drop_alive(victim);
  const int place = static_cast<int>(_alive.size()) + 1;
  victim.state.place = place;
  if (entry.killer && entry.killer != &victim) ++entry.killer->state.eliminations;
  ++_counts.kills_by_cause[index_of(entry.how)];

  ShipStats& stats = _stats[victim.id()];
  stats.elim_time = _match_time;
  stats.how = entry.how;
  stats.killer_id = entry.killer ? entry.killer->id() : -1;
  stats.place = place;
  stats.shield_at_death = victim.state.shield;
  stats.shield_max_at_death = victim.state.shield_max;

  cancel_supply(victim);
  view.forget(victim);
  _combat->remove_ship(victim);
  _boarding->abort(victim);
  if (entry.how != Cause::BOARDED) spill_cargo(victim, entry.killer);  // a boarded ship's goes to the winner
  _events->eliminated.emit({victim, entry.killer, entry.how, place});
}

void Sim::spill_cargo(Ship& victim, const Ship* killer) {
  ItemList cargo = Rules::all_items(victim.state);
  cap_early_prizes({cargo.begin(), cargo.size()}, killer);
  _loot->spawn_drops(victim.pos2(), cargo);
}

void Sim::name_winner() {
  if (_winner || is_lobby() || mode_cfg().tutorial || _alive.size() != 1 || _ships.size() < 2) return;
  _winner = _alive.front();
  _winner->state.place = 1;
  _stats[_winner->id()].place = 1;
  _events->match_won.emit(*_winner);
}

// --- items --------------------------------------------------------------------------------------------------

// Early in a match bots win only simple guns, or the first fights would decide everything.
void Sim::cap_early_prizes(std::span<ItemRecord> items, const Ship* killer) const {
  const EarlyWreck& rule = Rules::in_force(Rules::overrides.early_wreck, EARLY_WRECK);
  if (rule.only_bots && killer && killer->state.controller == Controller::PLAYER) return;
  if (_match_time >= rule.until_frac[index_of(_mode)] * storm_seconds(_mode)) return;
  for (ItemRecord& item : items) {
    const bool too_good = item.level > rule.max_level || Items::rarity(item) > rule.max_rarity;
    if (!rule.types[index_of(item.type)] || !too_good) continue;
    item = Items::make(item.type, std::min(Items::rarity(item), rule.max_rarity),
                       std::min<int>(item.level, rule.max_level));
  }
}

std::span<const LootResult> Sim::give_items(Ship& ship, std::span<const ItemRecord> items, Source source) {
  _results.clear();
  _upgrades.clear();
  _drops.clear();
  if (items.empty()) return _results;

  ItemList prize;
  if (source == Source::BOARDING) {
    for (const ItemRecord& item : items) prize.push_back(item);
    cap_early_prizes({prize.begin(), prize.size()}, &ship);
    items = prize;
  }
  const int old_level = ship.state.level;
  const double old_shield_max = ship.state.shield_max;
  LevelSlots slots = Rules::level_slots(ship.state);
  for (const ItemRecord& item : items) take_item(ship, item, source, slots);

  const auto applied = [](const LootResult& result) { return result.applied; };
  if (std::any_of(_results.begin(), _results.end(), applied)) ship.refresh();
  for (const Upgrade& upgrade : _upgrades) _events->upgraded.emit(upgrade);
  if (ship.state.shield_max != old_shield_max) {
    _events->shield_changed.emit(ship, ship.state.shield);
  }
  note_levels(ship, old_level);
  if (!_drops.empty()) _loot->spawn_drops(ship.pos2(), _drops, &ship);
  _events->looted.emit({ship, source, items, _results});
  return _results;
}

void Sim::take_item(Ship& ship, const ItemRecord& item, Source source, LevelSlots& slots) {
  if (!ship.afloat()) {
    _drops.push_back(item);
    return;
  }
  LootResult& result = _results.emplace_back(Rules::apply_item(ship.state, item));
  if (result.applied) {
    const LevelSlots now = Rules::level_slots(ship.state);
    for (const LevelChange& change : Rules::level_changes(slots, now)) _upgrades.push_back({ship, item, change});
    slots = now;
  }
  _drops.insert(_drops.end(), result.dropped.begin(), result.dropped.end());
  // What lay in a cache, a crate or a barrel stays there; a prize has no such place.
  const bool from_deck = source == Source::BOARDING || source == Source::DEBUG;
  if (result.left_behind && from_deck) _drops.push_back(result.item);
}

void Sim::note_levels(Ship& ship, int old_level) {
  ShipStats& stats = _stats[ship.id()];
  for (int level = old_level + 1; level <= ship.state.level; ++level) {
    stats.level_times[static_cast<std::size_t>(level)] = _match_time;
    stats.best_level = std::max(stats.best_level, level);
    _events->leveled_up.emit(ship, level);
  }
}

DamageResult Sim::damage_ship(Ship& ship, double amount) {
  const DamageResult result = Rules::damage_ship(ship.state, amount);
  if (result.shield > 0.0) {
    _events->shield_changed.emit(ship, result.old_shield);
    if (result.broke) _events->shield_broke.emit(ship);
  }
  return result;
}

// --- supplies -------------------------------------------------------------------------------------------------

bool Sim::is_hooked(const Ship& ship) const { return _combat->held(ship); }

// What the match has against a supply; the rules know the rest.
Refusal Sim::match_refusal(const Ship& ship, SupplyAction action) const {
  if (!ship.afloat() || ship.state.hull_hp <= 0.0) return Refusal::DEAD;
  if (is_lobby()) return Refusal::LOBBY;
  if (ship.locked && !SUPPLY_USE.allow_while_locked) return Refusal::LOCKED;
  if (!SUPPLY_USE.allow_while_hooked && is_hooked(ship)) return Refusal::HOOKED;
  if (action == SupplyAction::REPAIR && !SUPPLY_USE.repair_in_storm && is_in_storm(ship)) return Refusal::STORM;
  return Refusal::NONE;
}

Refusal Sim::action_refusal(const Ship& ship, SupplyAction action) const {
  const Refusal refusal = match_refusal(ship, action);
  return refusal != Refusal::NONE ? refusal : Rules::action_refusal(ship.state, action);
}

Refusal Sim::use_supply(Ship& ship, SupplyAction action, bool quiet) {
  return start_supply(ship, action, Rules::best_supply(ship.state, action), Rules::action_refusal(ship.state, action),
                      quiet);
}

Refusal Sim::use_supply(Ship& ship, Supply kind, bool quiet) {
  return start_supply(ship, action_of(kind), kind, Rules::use_refusal(ship.state, kind), quiet);
}

Refusal Sim::start_supply(Ship& ship, SupplyAction action, std::optional<Supply> kind, Refusal rules_refusal,
                          bool quiet) {
  const std::optional<Supply> in_use = ship.state.use_kind;
  if (in_use && action_of(*in_use) == action) {
    cancel_supply(ship);
    return Refusal::CANCELLED;
  }
  Refusal refusal = match_refusal(ship, action);
  // A supply of the other action gives way.
  if (refusal == Refusal::NONE && rules_refusal != Refusal::BUSY) refusal = rules_refusal;
  if (refusal == Refusal::NONE) {
    cancel_supply(ship);
    if (!Rules::start_use(ship.state, *kind)) refusal = Rules::use_refusal(ship.state, *kind);
  }
  if (refusal == Refusal::NONE) {
    _events->supply_used.emit(ship, {.kind = *kind, .phase = UsePhase::START});
  } else if (!quiet) {
    _events->supply_refused.emit({ship, action, kind, refusal});
  }
  return refusal;
}

bool Sim::cancel_supply(Ship& ship) {
  const std::optional<Supply> kind = Rules::cancel_use(ship.state);
  if (kind) _events->supply_used.emit(ship, {.kind = *kind, .phase = UsePhase::CANCEL});
  return kind.has_value();
}

void Sim::tick_supply(Ship& ship, double dt) {
  // A ship that sank in this step is told by the rules.
  const Refusal refusal = match_refusal(ship, action_of(*ship.state.use_kind));
  if (refusal != Refusal::NONE && refusal != Refusal::DEAD) {
    cancel_supply(ship);
    return;
  }
  const SupplyUseResult result = Rules::tick_use(ship.state, dt);
  if (result.phase == UsePhase::NONE) return;
  if (result.phase == UsePhase::DONE && result.bar == Bar::SHIELD) {
    _events->shield_changed.emit(ship, result.old_value);
  }
  _events->supply_used.emit(ship, result);
}

// --- seats ------------------------------------------------------------------------------------------------------

Ship* Sim::ship_by_id(int id) {
  return id >= 0 && id < static_cast<int>(_ships.size()) ? &_ships[static_cast<std::size_t>(id)] : nullptr;
}

int Sim::alive_count() const {
  const auto unseen = [&](const Ship& ship) { return ship.afloat() && is_unknown(ship); };
  return static_cast<int>(_alive.size()) + static_cast<int>(std::count_if(_ships.begin(), _ships.end(), unseen));
}

void Sim::add_alive(Ship& ship) {
  const auto by_id = [](const Ship* a, const Ship* b) { return a->id() < b->id(); };
  const auto place = std::lower_bound(_alive.begin(), _alive.end(), &ship, by_id);
  if (place == _alive.end() || *place != &ship) _alive.insert(place, &ship);
}

void Sim::set_local_player(int id) {
  if (Ship* ship = ship_by_id(id)) {
    _player = ship;
    view.follow(*ship);
  }
}

void Sim::set_human_seat(int id, bool on) {
  if (ship_by_id(id)) _seats[id].human = on;
}

void Sim::human_ships(std::vector<Ship*>& out) const {
  out.clear();
  for (Ship* ship : _alive) {
    const bool human =
        _role == Role::SERVER ? is_human_seat(*ship) : ship == _player && ship->state.controller == Controller::PLAYER;
    if (human) out.push_back(ship);
  }
}

void Sim::set_controller(int id, Controller controller, bool caretaker) {
  Ship* ship = ship_by_id(id);
  if (!ship) return;
  ship->state.controller = controller;
  _seats[id].caretaker = caretaker && controller == Controller::BOT;
}

void Sim::activate_slot(int id, const std::string& name) {
  Ship* ship = ship_by_id(id);
  if (!ship) return;
  ship->state.name = name;
  ship->state.alive = true;
  if (!is_unknown(*ship)) add_alive(*ship);
}

void Sim::deactivate_slot(int id) {
  Ship* ship = ship_by_id(id);
  if (!ship) return;
  _combat->remove_ship(*ship);
  ship->state.alive = false;
  ship->throttle = 0;
  ship->rudder = 0.0;
  ship->speed = 0.0;
  drop_alive(*ship);
  _seats[id].human = _seats[id].caretaker = false;
}

void Sim::set_known(int id, bool known) {
  Ship* ship = ship_by_id(id);
  if (!ship || _seats[id].unknown == !known) return;
  _seats[id].unknown = !known;
  if (!known) {
    drop_alive(*ship);
  } else if (ship->afloat()) {
    add_alive(*ship);
  }
}

// --- guards --------------------------------------------------------------------------------------------------------

void Sim::guard_lesson_ships() {
  for (const Ship& ship : _ships) set_guard(ship.id(), LESSON_SEA.target_floor);
  set_guard(0, LESSON_SEA.player_floor);
  set_guard(LESSON_SEA.instructor, LESSON_SEA.instructor_floor);
}

void Sim::set_guard(int id, double floor_frac, bool allow_boarded) {
  if (!ship_by_id(id)) return;
  _seats[id].guard_floor = floor_frac < 0.0 ? -1.0 : std::min(floor_frac, 1.0);
  _seats[id].guard_allows_boarded = allow_boarded;
}

void Sim::set_harmless(int id, bool on) {
  if (ship_by_id(id)) _seats[id].harmless = on;
}

void Sim::set_no_hook(int id, bool on) {
  if (ship_by_id(id)) _seats[id].no_hook = on;
}

void Sim::hold_guard(Ship& ship) {
  if (!is_guarded(ship)) return;
  const double floor = std::max(1.0, _seats[ship.id()].guard_floor * ship.state.hull_max);
  ship.state.hull_hp = std::max(ship.state.hull_hp, floor);
}

bool Sim::guard_refuses(Ship& victim, Cause how) {
  const bool boarded = how == Cause::BOARDED;
  if (!is_guarded(victim) || (boarded && _seats[victim.id()].guard_allows_boarded)) return false;
  hold_guard(victim);
  Fighter& captain = victim.state.captain;
  if (boarded && captain.hp <= 0.0) captain.hp = DECK.captain_hp * REVIVED_CAPTAIN;
  return true;
}

}  // namespace kav
