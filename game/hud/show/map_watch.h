// What the sea maps know of a match: the storm, the crates and ships in sight, and where the player is.
//
// Filled once a frame for all maps. After the player's ship has sunk the maps follow the ship that he watches, and show
// what is in sight from there.
#pragma once

#include "game/hud/show/map_symbols.h"
#include "game/loot/kav_loot.h"
#include "game/naval/kav_sim.h"
#include "game/world/kav_storm.h"
#include "game/world/kav_world.h"

namespace kav {

struct MapSight {
  struct Circle {
    engine::Vec2 center{0.0f};
    double radius = 0.0;
  };
  struct Crate {
    engine::Vec2 pos{0.0f};
    CrateSymbol symbol;
  };
  struct Dot {
    engine::Vec2 pos{0.0f};
    bool legendary = false;
  };

  std::span<const IslandInfo> islands;
  double sea_radius = 0.0;
  engine::Vec2 here{0.0f};   // the ship that the player follows
  double heading = 0.0;      // its own
  double view = 0.0;         // where the camera looks
  double spot_radius = 0.0;  // around it, within which ships show up
  bool storm = false;        // the match has one
  Circle safe, next;
  std::vector<Crate> crates;  // nearest first
  std::vector<Dot> ships;
  std::vector<engine::Vec2> new_legends;  // ships that have just become legendary, wherever they are
};

class MapWatch {
 public:
  MapWatch(const Sim& sim, const World& world, const Storm& storm, const Loot& loot)
      : _sim(sim), _world(world), _storm(storm), _loot(loot) {}

  // Directions on a map: 0 is north (−z), and they grow clockwise.
  void frame(double view_angle, double dt);
  const MapSight& sight() const { return _sight; }

 private:
  void find_crates();
  void find_ships();

  const Sim& _sim;
  const World& _world;
  const Storm& _storm;
  const Loot& _loot;

  MapSight _sight;
  double _crates_age = engine::INF;  // seconds since they were looked for
  std::vector<int> _near_loot;
  std::vector<Ship*> _near_ships;
};

}  // namespace kav
