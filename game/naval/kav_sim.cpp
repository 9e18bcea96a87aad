/*
 * Steps the ships of a match and changes their records through the rules, then tells the outcome
 * as events. A tick sails the ships in play, settles their collisions, and then gives each its
 * storm damage, timers, healing and supply. The ships sit in one vector indexed by id; the list of
 * those in play points into it and feeds the grid and the collisions. Items and supplies come in
 * between ticks through their own calls, which compare a ship before and after to find what to
 * announce. Lost ships are handed to the referee.
 */
#include "game/naval/kav_sim.h"

#include "game/naval/harpoon_lines.h"
#include "game/world/kav_storm.h"
#include "game/world/kav_world.h"

namespace kav {

namespace {

// Names are drawn by index, so adding, removing or moving a word changes the names that a given
// seed yields.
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

constexpr std::string_view PLAYER_NAME = "You";

constexpr double BLOW_HEIGHT_M = 0.8;  // of a collision's point over the water

SupplyAction action_of(Supply kind) { return SUPPLIES[kind].action; }

// Draws names until one is new and records it in `used`, which the caller keeps for all bots of
// the match.
std::string bot_name(std::vector<std::string>& used, engine::Random& rng) {
  const auto pick = [&](const auto& words) { return words[rng.bits() % words.size()]; };
  for (int i = 0; i < NAME_TRIES; ++i) {
    // Drawn in a statement of its own: C++ leaves the order of evaluating arguments open, and two
    // draws inside one call could swap their words.
    const std::string_view first = pick(FIRST_WORDS);
    std::string name = fmt::format("{} {}", first, pick(LAST_WORDS));
    if (std::find(used.begin(), used.end(), name) != used.end()) continue;
    return used.emplace_back(std::move(name));
  }
  // The list grows with each name, so the number can't repeat: with 12 names taken this is "Ship
  // 12".
  return used.emplace_back(fmt::format("Ship {}", used.size()));
}

// Takes the generator by value, so the caller's own doesn't advance. The world must offer at least
// one place, because the first ship becomes the player's.
std::vector<Ship> lay_out_ships(const MatchSetup& setup, const World& world, const Models& models, engine::Random rng) {
  // The places come first: they are the generator's first draws.
  const std::vector<SpawnPoint> places = world.spawn_points(setup.ships, rng);
  std::vector<std::string> names;
  std::vector<Ship> ships;
  ships.reserve(places.size());
  for (const auto& [pos, yaw] : places) {
    // The id is the index in the vector, which ship_by_id() relies on.
    const int id = static_cast<int>(ships.size());
    ShipState record = id == 0 ? Rules::new_ship(id, std::string(PLAYER_NAME), Controller::PLAYER)
                               : Rules::new_ship(id, bot_name(names, rng), Controller::BOT);
    record.l4_rule = l4_rule(setup.mode);
    ships.emplace_back(std::move(record), models).teleport(pos, yaw);
  }
  return ships;
}

// Comes out in ascending id, the order that set_in_play() searches by.
std::vector<Ship*> all_of(std::vector<Ship>& ships) {
  std::vector<Ship*> all;
  for (Ship& ship : ships) all.push_back(&ship);
  return all;
}

}  // namespace

// Members are initialised in the order of their declaration, not of this list. The header
// therefore has to keep _setup before _grid, _ships before _alive and _player, and _grid before
// _collisions.
Sim::Sim(const MatchSetup& setup, const World& world, const Storm& storm, const HarpoonLines& lines,
         const Models& models, MatchEvents& events, engine::Random rng)
    : _setup(setup),
      _storm(storm),
      _lines(lines),
      _events(events),
      _ships(lay_out_ships(setup, world, models, rng)),
      _alive(all_of(_ships)),
      _player(&_ships.front()),
      _grid(map_radius(), SIM.grid_cell, setup.ships),
      _collisions(world, lines, _grid, setup.ships),
      seats(*this),
      referee(*this, events),
      view(*this) {
  _results.reserve(ItemList::room());
  _upgrades.reserve(4 * ItemList::room());
  // Lets ships be looked up by place before the first tick.
  _grid.rebuild(_alive);
}

int Sim::alive_count() const {
  // A count told by the server wins, since the ships known here may not show every loss.
  if (_told_alive) return *_told_alive;
  return static_cast<int>(std::ranges::count_if(_ships, [](const Ship& ship) { return ship.afloat(); }));
}

// The search finds either the ship or the place where its id belongs, so the list stays sorted and
// a repeated call changes nothing.
void Sim::set_in_play(Ship& ship, bool on) {
  const auto place = std::ranges::lower_bound(_alive, ship.id(), {}, &Ship::id);
  const bool listed = place != _alive.end() && *place == &ship;
  if (on && !listed) _alive.insert(place, &ship);
  if (!on && listed) _alive.erase(place);
}

bool Sim::is_in_storm(const Ship& ship) const { return _storm.is_inside_storm(ship.pos2()); }

// --- the step -------------------------------------------------------------------------------------------

void Sim::tick(double dt) {
  referee.begin_step();
  for (Ship* ship : _alive) ship->tick(dt);
  // After all ships have sailed and before collisions are sought, or the grid would hold the
  // places of the last step.
  _grid.rebuild(_alive);
  for (const Blow& blow : _collisions.resolve(_alive, _match_time)) apply_blow(blow);

  const double dps = _storm.damage_per_second();
  for (Ship* ship : _alive) {
    weather(*ship, dps, dt);
    // After weather(), so that hull lost to the storm in this step is lifted too.
    ship->hold_floor();
  }
  view.update();
}

void Sim::apply_blow(const Blow& blow) {
  if (!blow.other) {
    // In a lobby a blow does no damage but still goes through strike(), so listeners hear of it.
    const double damage = is_lobby() ? 0.0 : Rules::island_collision_damage(blow.impact, &blow.ship->state);
    strike(*blow.ship, nullptr, blow, damage);
    return;
  }
  Ship &a = *blow.ship, &b = *blow.other;
  // Both damages are worked out before either is dealt; otherwise the second would be reckoned
  // from a record that the first had already changed.
  const double to_a = is_lobby() ? 0.0 : Rules::ship_collision_damage(blow.impact, a.state, b.state);
  const double to_b = is_lobby() ? 0.0 : Rules::ship_collision_damage(blow.impact, b.state, a.state);
  strike(a, &b, blow, to_a);
  strike(b, &a, blow, to_b);
}

// The impact is told before the loss, so listeners hear the cause first. Without another ship the
// blow came from an island, and no combat is marked.
void Sim::strike(Ship& ship, Ship* other, const Blow& blow, double damage) {
  const bool sank = Rules::collision_hit(ship.state, damage, other && COLLISION.mark_combat_ship);
  _events.collided.emit({.ship = ship,
                         .other = other,
                         .speed = blow.impact,
                         .damage = damage,
                         .pos = engine::on_sea(blow.pos, BLOW_HEIGHT_M)});
  if (sank) referee.eliminate(ship, other, Cause::WRECKED);
}

// Storm, timers and supplies of one ship.
void Sim::weather(Ship& ship, double dps, double dt) {
  const bool inside = is_in_storm(ship);
  Rules::tick_timers(ship.state, dt, ship.cutting);
  if (inside && dps > 0.0) {
    // Storm damage can cost crew, which shows only in the count before and after; the event
    // carries the number left.
    const std::size_t crew = ship.state.crew.size();
    if (Rules::storm_damage(ship.state, dps, dt)) {
      referee.eliminate(ship, nullptr, Cause::STORM);
    } else if (ship.state.crew.size() < crew) {
      _events.crew_lost.emit(ship, static_cast<int>(ship.state.crew.size()));
    }
  }
  if (!ship.locked) Rules::regen(ship.state, dt, inside);  // nobody heals while he fights on deck
  // Comes last, so that a supply is judged by the hull the storm has left.
  if (ship.state.use_kind) tick_supply(ship, dt);
}

// --- items --------------------------------------------------------------------------------------------------

std::span<const LootResult> Sim::give_items(Ship& ship, std::span<const ItemRecord> items, Source source) {
  // Both lists are shared by all calls, so a listener must not give items from within the events
  // below.
  _results.clear();
  _upgrades.clear();
  if (items.empty()) return _results;

  // The cap changes records, and the caller's are read-only, so it works on a copy. `items` then
  // points into it, which is why it lives to the end of the call.
  ItemList prize;
  if (source == Source::BOARDING) {
    for (const ItemRecord& item : items) prize.push_back(item);
    Rules::cap_early_prizes({prize.begin(), prize.size()}, mode(), _match_time, &ship.state);
    items = prize;
  }
  const int old_level = ship.state.level;
  const double old_shield_max = ship.state.shield_max;
  LevelSlots slots = Rules::level_slots(ship.state);
  for (const ItemRecord& item : items) {
    if (ship.afloat()) take_item(ship, item, slots);
  }

  const auto applied = [](const LootResult& result) { return result.applied; };
  // Takes over the new level before any event goes out, so that listeners find hull and mounts
  // already up to date.
  if (std::ranges::any_of(_results, applied)) ship.refresh();
  for (const Upgrade& upgrade : _upgrades) _events.upgraded.emit(upgrade);
  if (ship.state.shield_max != old_shield_max) _events.shield_changed.emit(ship, ship.state.shield);
  // A rise from 2 to 4 tells of 3 and then 4.
  for (int level = old_level + 1; level <= ship.state.level; ++level) _events.leveled_up.emit(ship, level);
  _events.looted.emit({ship, source, items, _results});
  return _results;
}

// Compares the slots before and after the item. `slots` is carried on to the next item, so each
// upgrade is credited to the item that brought it.
void Sim::take_item(Ship& ship, const ItemRecord& item, LevelSlots& slots) {
  const LootResult& result = _results.emplace_back(Rules::apply_item(ship.state, item));
  if (!result.applied) return;
  const LevelSlots now = Rules::level_slots(ship.state);
  for (const LevelChange& change : Rules::level_changes(slots, now)) _upgrades.push_back({ship, item, change});
  slots = now;
}

// Shield events go out only if the shield absorbed something; the hull's loss is left to the
// caller to read from the result.
DamageResult Sim::damage_ship(Ship& ship, double amount) {
  const DamageResult result = Rules::damage_ship(ship.state, amount);
  if (result.shield > 0.0) {
    _events.shield_changed.emit(ship, result.old_shield);
    if (result.broke) _events.shield_broke.emit(ship);
  }
  return result;
}

// --- supplies -------------------------------------------------------------------------------------------------

// What the match has against a supply; the rules know the rest.
Refusal Sim::match_refusal(const Ship& ship, SupplyAction action) const {
  // The first reason that applies is the one told: a locked ship in the storm hears LOCKED, where
  // the settings forbid both. A hull at 0 counts as dead even before the ship is marked so.
  if (!ship.afloat() || ship.state.hull_hp <= 0.0) return Refusal::DEAD;
  if (is_lobby()) return Refusal::LOBBY;
  if (ship.locked && !SUPPLY_USE.allow_while_locked) return Refusal::LOCKED;
  if (!SUPPLY_USE.allow_while_hooked && _lines.held(ship)) return Refusal::HOOKED;
  if (action == SupplyAction::REPAIR && !SUPPLY_USE.repair_in_storm && is_in_storm(ship)) return Refusal::STORM;
  return Refusal::NONE;
}

// Changes nothing. Unlike start_supply() it passes on BUSY from the rules.
Refusal Sim::action_refusal(const Ship& ship, SupplyAction action) const {
  const Refusal refusal = match_refusal(ship, action);
  return refusal != Refusal::NONE ? refusal : Rules::action_refusal(ship.state, action);
}

Refusal Sim::use_supply(Ship& ship, SupplyAction action, bool quiet) {
  return start_supply(ship, action, Rules::best_supply(ship.state, action), Rules::action_refusal(ship.state, action),
                      quiet);
}

// Asking for a second kind of the action in use stops the first and doesn't start the other.
Refusal Sim::use_supply(Ship& ship, Supply kind, bool quiet) {
  return start_supply(ship, action_of(kind), kind, Rules::use_refusal(ship.state, kind), quiet);
}

// Whoever passes no kind must pass a refusal other than NONE and BUSY, because the start reads the
// kind.
Refusal Sim::start_supply(Ship& ship, SupplyAction action, std::optional<Supply> kind, Refusal rules_refusal,
                          bool quiet) {
  const std::optional<Supply> in_use = ship.state.use_kind;
  // Checked before any refusal, so a supply can be called off even where none could be started.
  if (in_use && action_of(*in_use) == action) {
    cancel_supply(ship);
    return Refusal::CANCELLED;
  }
  Refusal refusal = match_refusal(ship, action);
  // A supply of the other action gives way.
  if (refusal == Refusal::NONE && rules_refusal != Refusal::BUSY) refusal = rules_refusal;
  if (refusal == Refusal::NONE) {
    // Only once nothing stands against the new supply, so that a refused request leaves the
    // running one alone.
    cancel_supply(ship);
    // BUSY may have hidden another reason, so the rules are asked again now that nothing is in
    // use.
    if (!Rules::start_use(ship.state, *kind)) refusal = Rules::use_refusal(ship.state, *kind);
  }
  if (refusal == Refusal::NONE) {
    _events.supply_used.emit(ship, {.kind = *kind, .phase = UsePhase::START});
  } else if (!quiet) {
    _events.supply_refused.emit({ship, action, kind, refusal});
  }
  return refusal;
}

// With nothing in use no event goes out and the result is false.
bool Sim::cancel_supply(Ship& ship) {
  const std::optional<Supply> kind = Rules::cancel_use(ship.state);
  if (kind) _events.supply_used.emit(ship, {.kind = *kind, .phase = UsePhase::CANCEL});
  return kind.has_value();
}

void Sim::tick_supply(Ship& ship, double dt) {
  // A ship that sank in this step is told by the rules.
  const Refusal refusal = match_refusal(ship, action_of(*ship.state.use_kind));
  // What forbids a start also breaks off a use under way, such as a lobby.
  if (refusal != Refusal::NONE && refusal != Refusal::DEAD) {
    cancel_supply(ship);
    return;
  }
  const SupplyUseResult result = Rules::tick_use(ship.state, dt);
  if (result.phase == UsePhase::NONE) return;
  if (result.phase == UsePhase::DONE && result.bar == Bar::SHIELD) {
    _events.shield_changed.emit(ship, result.old_value);
  }
  _events.supply_used.emit(ship, result);
}

}  // namespace kav
