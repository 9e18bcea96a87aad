// The ships of one match, its clock, its eliminations and its winner. Every other module asks it for ships,
// and every item, hit and supply that reaches a ship passes through it.
//
// Eliminations are queued while a step runs and settled by resolve() at its end: all modules of a step see
// the same ships afloat.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/random.h"
#include "game/naval/collisions.h"
#include "game/naval/kav_ship.h"
#include "game/naval/ship_grid.h"
#include "game/naval/viewpoint.h"
#include "game/rules/match_events.h"

namespace kav {

class Boarding;
class Combat;
class Loot;
class Storm;
class World;

enum class Role { LOCAL, SERVER, REPLICA };

// What became of a ship.
struct ShipStats {
  double elim_time = -1.0;  // match seconds; −1: afloat
  Cause how = Cause::SUNK;
  int killer_id = -1;
  int place = 0;
  int best_level = 1;
  ByLevel<double> level_times{};  // match seconds at which each level was first reached; 0: never
  double shield_at_death = -1.0, shield_max_at_death = 0.0;
};

// For whoever judges a match as a whole.
struct SimCounts {
  std::array<int, 4> kills_by_cause{};
  int island_hits = 0, ship_hits = 0;
  double island_damage = 0.0, ship_damage = 0.0, storm_damage = 0.0;
};

class Sim {
 public:
  Sim(Mode mode, Role role, engine::Random rng);
  Sim(const Sim&) = delete;

  void setup(World& world, Storm& storm, Combat& combat, Boarding& boarding, Loot& loot, const Models& models,
             MatchEvents& events);
  void spawn_ships(int count, const std::string& player_name);  // one or more, the player's first

  void tick(double dt);
  void resolve();

  Mode mode() const { return _mode; }
  const ModeRow& mode_cfg() const { return mode_row(_mode); }
  Role role() const { return _role; }
  bool is_lobby() const { return mode_cfg().lobby; }
  double map_radius() const { return mode_cfg().radius; }
  double match_time() const { return _match_time; }
  bool match_over() const { return _winner != nullptr; }
  Ship* winner() const { return _winner; }

  // --- ships --------------------------------------------------------------------------------------------
  std::vector<Ship>& ships() { return _ships; }  // by id, sunk ones included
  const std::vector<Ship>& ships() const { return _ships; }
  const std::vector<Ship*>& alive_ships() const { return _alive; }  // in ascending id
  int alive_count() const;                                          // on a replica those unseen too
  Ship* ship_by_id(int id);                                         // nullptr when there is none
  Ship* player() const { return _player; }
  const ShipStats& stats(const Ship& ship) const { return _stats[ship.id()]; }
  const SimCounts& counts() const { return _counts; }
  // Ships afloat within r, by their places after this step's collisions. Clears `out` first.
  void ships_near_into(const engine::Vec2& pos, double r, std::vector<Ship*>& out) const { _grid->near(pos, r, out); }
  bool is_in_storm(const Ship& ship) const;
  double decision_interval(const Ship& ship) const;  // between two thoughts of the bot that sails it

  // --- what happens to ships -------------------------------------------------------------------------------
  bool eliminate(Ship& victim, Ship* killer, Cause how);  // false: the ship is spared
  // One result for each item, good until the next call.
  std::span<const LootResult> give_items(Ship& ship, std::span<const ItemRecord> items, Source source);
  DamageResult damage_ship(Ship& ship, double amount);  // the caller eliminates a ship that sank

  // NONE: started. CANCELLED: a supply of this action was in use and is now off. Else why not.
  Refusal use_supply(Ship& ship, SupplyAction action, bool quiet = false);
  Refusal use_supply(Ship& ship, Supply kind, bool quiet = false);
  bool cancel_supply(Ship& ship);
  Refusal action_refusal(const Ship& ship, SupplyAction action) const;
  bool is_hooked(const Ship& ship) const;

  // --- seats -----------------------------------------------------------------------------------------------
  void set_local_player(int id);
  void set_human_seat(int id, bool on);
  bool is_human_seat(const Ship& ship) const { return _seats[ship.id()].human; }
  void human_ships(std::vector<Ship*>& out) const;  // afloat
  void set_controller(int id, Controller controller, bool caretaker = false);
  bool has_caretaker(const Ship& ship) const { return _seats[ship.id()].caretaker; }
  void activate_slot(int id, const std::string& name);  // a harbour ship comes into play
  void deactivate_slot(int id);                         // and goes, without a trace in the statistics
  // A replica has seen the ship, or lost sight of it. An unknown ship floats on outside the alive list.
  void set_known(int id, bool known);
  bool is_unknown(const Ship& ship) const { return _seats[ship.id()].unknown; }

  // --- guards of the lesson sea ------------------------------------------------------------------------------
  // Below this share of its hull a ship never falls, and nothing but a boarding, if allowed, eliminates it.
  void set_guard(int id, double floor_frac, bool allow_boarded = false);  // negative: no guard
  bool is_guarded(const Ship& ship) const { return _seats[ship.id()].guard_floor >= 0.0; }
  void set_harmless(int id, bool on);
  bool is_harmless(const Ship& ship) const { return _seats[ship.id()].harmless; }  // cannonballs do it nothing
  void set_no_hook(int id, bool on);
  bool is_no_hook(const Ship& ship) const { return _seats[ship.id()].no_hook; }

  Viewpoint view{*this};

 private:
  struct Seat {
    bool human = false, caretaker = false, unknown = false;
    bool harmless = false, no_hook = false;
    double guard_floor = -1.0;  // share of the hull; negative: no guard
    bool guard_allows_boarded = false;
  };
  struct Queued {
    Ship* victim;
    Ship* killer;
    Cause how;
    double hp;  // before the step
  };

  std::string bot_name(std::vector<std::string>& used);
  void guard_lesson_ships();

  void apply_blow(const Blow& blow);
  void strike(Ship& ship, Ship* other, const Blow& blow, double damage);
  void weather(Ship& ship, double dps, double dt);
  void tick_supply(Ship& ship, double dt);
  void hold_guard(Ship& ship);

  bool guard_refuses(Ship& victim, Cause how);
  void apply_elimination(const Queued& entry);
  void spill_cargo(Ship& victim, const Ship* killer);
  void name_winner();

  void cap_early_prizes(std::span<ItemRecord> items, const Ship* killer) const;
  void take_item(Ship& ship, const ItemRecord& item, Source source, LevelSlots& slots);
  void note_levels(Ship& ship, int old_level);
  Refusal match_refusal(const Ship& ship, SupplyAction action) const;
  Refusal start_supply(Ship& ship, SupplyAction action, std::optional<Supply> kind, Refusal rules_refusal, bool quiet);

  void add_alive(Ship& ship);
  void drop_alive(Ship& ship) { std::erase(_alive, &ship); }

  const Mode _mode;
  const Role _role;
  engine::Random _rng;
  World* _world = nullptr;
  Storm* _storm = nullptr;
  Combat* _combat = nullptr;
  Boarding* _boarding = nullptr;
  Loot* _loot = nullptr;
  const Models* _models = nullptr;
  MatchEvents* _events = nullptr;

  std::vector<Ship> _ships;
  std::vector<Ship*> _alive;
  std::vector<ShipStats> _stats;
  std::vector<Seat> _seats;
  std::vector<double> _hull_before;  // by id, at the start of the step
  Ship* _player = nullptr;
  Ship* _winner = nullptr;
  double _match_time = 0.0;
  std::optional<ShipGrid> _grid;
  std::optional<Collisions> _collisions;
  std::vector<Queued> _queue;
  SimCounts _counts;

  // Filled by one give_items() call, kept for their room.
  std::vector<LootResult> _results;
  std::vector<Upgrade> _upgrades;
  std::vector<ItemRecord> _drops;
};

}  // namespace kav
