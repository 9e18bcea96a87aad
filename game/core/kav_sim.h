// The ships of one match, its clock, its eliminations and its winner. Every other module asks it for ships,
// and every item, hit and supply that reaches a ship passes through it, so that the match's signals are
// raised in one place.
//
// Eliminations are queued while a step runs and settled by resolve() at its end: all modules of a step see
// the same ships afloat.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/random.h"
#include "engine/signal.h"
#include "game/core/kav_rules.h"
#include "game/naval/kav_ship.h"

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
  ByLevel<double> level_times{};  // when each level was first reached; 0: never
  double shield_at_death = -1.0, shield_max_at_death = 0.0;
};

struct SimCounts {
  std::array<int, 4> kills_by_cause{};
  int island_hits = 0, ship_hits = 0;
  double island_damage = 0.0, ship_damage = 0.0, storm_damage = 0.0;
};

class Sim {
 public:
  Sim(Mode mode, Role role, engine::Random rng);
  void setup(World& world, Storm& storm, Combat& combat, Boarding& boarding, Loot& loot, const Models& models);
  void spawn_ships(int count, const std::string& player_name);

  void tick(double dt);
  void resolve();

  Mode mode() const;
  const ModeRow& mode_cfg() const;
  Role role() const;
  bool is_lobby() const;
  double map_radius() const;
  double match_time() const;
  bool match_over() const;
  Ship* winner();

  // --- ships -----------------------------------------------------------------------------------------
  std::vector<Ship>& ships();               // by id, sunk ones included
  const std::vector<Ship*>& alive_ships();  // in ascending id
  int alive_count() const;
  Ship* ship_by_id(int id);  // nullptr when there is none
  Ship* player();
  const ShipStats& stats(const Ship& ship) const;
  const SimCounts& counts() const;
  // Ships afloat within r, by their places at the last grid rebuild. Clears `out` first.
  void ships_near_into(const engine::Vec2& pos, double r, std::vector<Ship*>& out) const;
  bool is_in_storm(const Ship& ship) const;

  // --- what happens to ships --------------------------------------------------------------------------
  void eliminate(Ship& victim, Ship* killer, Cause how);
  // One result for each item. They are good until the next call.
  std::span<const LootResult> give_items(Ship& ship, std::span<const ItemRecord> items, Source source);
  DamageResult damage_ship(Ship& ship, double amount);
  // NONE: started. CANCELLED: the same action was in use and is now off. Else why not.
  Refusal use_supply(Ship& ship, SupplyAction action, bool quiet = false);
  Refusal use_supply(Ship& ship, Supply kind, bool quiet = false);
  bool cancel_supply(Ship& ship);
  Refusal action_refusal(const Ship& ship, SupplyAction action) const;
  bool is_hooked(const Ship& ship) const;

  // --- the point of view ---------------------------------------------------------------------------------
  Ship* focus_ship();
  engine::Vec2 focus_pos() const;
  void set_spectate(Ship& ship);
  double decision_interval(const Ship& ship) const;  // between two thoughts of the bot that sails it
  bool mark_spotted(Ship& ship);
  bool can_inspect(const Ship& viewer, const Ship& target) const;
  bool is_spotted(const Ship& ship) const;
  void spotted_ships(std::vector<Ship*>& out) const;
  void nameplate_ships(std::vector<Ship*>& out) const;
  bool viewer_in_storm() const;
  double minimap_radius() const;
  double nameplate_radius() const;

  // --- seats ----------------------------------------------------------------------------------------------
  void set_local_player(int id);
  void set_human_seat(int id, bool on);
  bool is_human_seat(const Ship& ship) const;
  void human_ships(std::vector<Ship*>& out) const;
  void set_controller(int id, Controller controller, bool caretaker = false);
  bool has_caretaker(const Ship& ship) const;
  void activate_slot(int id, const std::string& name);  // a harbour ship comes into play
  void deactivate_slot(int id);
  bool is_unknown(const Ship& ship) const;  // a replica has not seen it

  // --- guards of the lesson sea -----------------------------------------------------------------------------
  void set_guard(int id, double floor_frac, bool allow_boarded = false);  // negative: no guard
  bool is_guarded(const Ship& ship) const;
  void set_harmless(int id, bool on);
  bool is_harmless(const Ship& ship) const;
  void set_no_hook(int id, bool on);
  bool is_no_hook(const Ship& ship) const;

  struct Elimination {
    Ship& victim;
    Ship* killer;
    Cause how;
    int place;
  };
  struct Impact {
    Ship& ship;
    Ship* other;  // none: an island
    double speed, damage;
    engine::Vec3 pos;
  };
  struct Looted {
    Ship& ship;
    std::span<const ItemRecord> items;
    std::span<const LootResult> results;
  };
  struct Upgrade {
    Ship& ship;
    ItemRecord item;
    LevelChange change;
  };
  struct ShieldChange {
    Ship& ship;
    double old_value, new_value, max;
  };
  engine::Signal<const Elimination&> eliminated;
  engine::Signal<Ship&> match_won;
  engine::Signal<const Looted&> looted;
  engine::Signal<Ship&, int> leveled_up;
  engine::Signal<Ship&> focus_changed;
  engine::Signal<const Impact&> collided;
  engine::Signal<const Upgrade&> upgraded;
  engine::Signal<const ShieldChange&> shield_changed;
  engine::Signal<Ship&> shield_broke;
  engine::Signal<Ship&, Supply, UsePhase> supply_used;
  engine::Signal<Ship&, SupplyAction, Refusal> supply_refused;
};

}  // namespace kav
