// The ships of one match and its clock. Every other module asks it for ships, and every item, hit and supply that
// reaches a ship passes through it.
//
// What becomes of cargo, lines and deck battles when a ship is lost isn't its affair: their modules hear of it.
#pragma once

#include <optional>

#include "engine/random.h"
#include "game/naval/collisions.h"
#include "game/naval/referee.h"
#include "game/naval/seats.h"
#include "game/naval/ship_grid.h"
#include "game/naval/viewpoint.h"
#include "game/rules/match_setup.h"

namespace kav {

class Storm;

class Sim {
 public:
  // Lays out the ships, the player's first. `lines`: of harpoons, between ships that then don't ram each other.
  Sim(const MatchSetup& setup, const World& world, const Storm& storm, const HarpoonLines& lines, const Models& models,
      MatchEvents& events, engine::Random rng);
  Sim(const Sim&) = delete;

  // The time of the match goes on: for ships, combat and loot alike, so this comes before any of them is stepped.
  void pass_time(double dt) { _match_time += dt; }
  void tick(double dt);

  Mode mode() const { return _setup.mode; }
  const ModeRow& mode_cfg() const { return mode_row(mode()); }
  Role role() const { return _setup.role; }
  bool is_lobby() const { return mode_cfg().lobby; }
  double map_radius() const { return mode_cfg().radius; }
  double match_time() const { return _match_time; }

  // --- ships --------------------------------------------------------------------------------------------
  std::vector<Ship>& ships() { return _ships; }  // by id, sunk ones included
  const std::vector<Ship>& ships() const { return _ships; }
  const std::vector<Ship*>& alive_ships() const { return _alive; }  // in ascending id
  int alive_count() const;                                          // on a replica those unseen too
  Ship* ship_by_id(int id) { return is_id(id) ? &_ships[static_cast<std::size_t>(id)] : nullptr; }
  const Ship* ship_by_id(int id) const { return is_id(id) ? &_ships[static_cast<std::size_t>(id)] : nullptr; }
  Ship* player() const { return _player; }
  // Ships afloat within r, by their places after this step's collisions. Clears `out` first.
  void ships_near_into(const engine::Vec2& pos, double r, std::vector<Ship*>& out) const { _grid.near(pos, r, out); }
  bool is_in_storm(const Ship& ship) const;  // which spares the winner

  // --- what happens to ships -------------------------------------------------------------------------------
  // One result for each item, good until the next call.
  std::span<const LootResult> give_items(Ship& ship, std::span<const ItemRecord> items, Source source);
  DamageResult damage_ship(Ship& ship, double amount);  // the caller eliminates a ship that sank
  // After something else than its sails has moved it.
  void keep_off_islands(Ship& ship) { _collisions.keep_off_islands(ship); }

  // NONE: started. CANCELLED: a supply of this action was in use and is now off. Else why not.
  Refusal use_supply(Ship& ship, SupplyAction action, bool quiet = false);
  Refusal use_supply(Ship& ship, Supply kind, bool quiet = false);
  bool cancel_supply(Ship& ship);
  Refusal action_refusal(const Ship& ship, SupplyAction action) const;

  // --- on a replica: what its server tells (kav_sim_replica.cpp)
  void replica_tick(double match_time);  // in place of pass_time() and tick(), once the ships are where they should be
  // Where the server hasn't told of a ship yet: no other ship is in its way, but islands are.
  void net_place(Ship& ship, const engine::Vec2& pos, double yaw, double way, const engine::Vec2& drift);
  void net_set_alive_count(int ships) { _told_alive = ships; }
  void net_set_ship(Ship& ship, int level, double hull, double shield, bool is_news);  // no news: it comes in sight
  void net_level(Ship& ship, int level);
  void net_supply(Ship& ship, const SupplyUseResult& use);

 private:
  friend class Referee;  // these two decide who is in play
  friend class Seats;
  void set_in_play(Ship& ship, bool on);
  bool is_id(int id) const { return id >= 0 && id < static_cast<int>(_ships.size()); }

  void apply_blow(const Blow& blow);
  void strike(Ship& ship, Ship* other, const Blow& blow, double damage);
  void weather(Ship& ship, double dps, double dt);
  void tick_supply(Ship& ship, double dt);
  void raise_level(Ship& ship, int level);

  void take_item(Ship& ship, const ItemRecord& item, LevelSlots& slots);
  Refusal match_refusal(const Ship& ship, SupplyAction action) const;
  Refusal start_supply(Ship& ship, SupplyAction action, std::optional<Supply> kind, Refusal rules_refusal, bool quiet);

  const MatchSetup _setup;
  const Storm& _storm;
  const HarpoonLines& _lines;
  MatchEvents& _events;

  std::vector<Ship> _ships;  // they never move in memory
  std::vector<Ship*> _alive;
  Ship* _player;
  double _match_time = 0.0;
  std::optional<int> _told_alive;
  ShipGrid _grid;
  Collisions _collisions;

  // Filled by one give_items() call, kept for their room.
  std::vector<LootResult> _results;
  std::vector<Upgrade> _upgrades;

 public:
  Seats seats;
  Referee referee;
  Viewpoint view;
};

}  // namespace kav
