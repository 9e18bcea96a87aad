// What the sea maps know of a match: the storm, the crates and ships in sight, and where the player is.
//
// Filled once a frame for all maps. After the player's ship has sunk the maps follow the ship that he watches, and show
// what lies around that.
#pragma once

#include "game/hud/show/map_symbols.h"
#include "game/match/match.h"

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

  const std::vector<IslandInfo>* islands = nullptr;
  double radius = 0.0;       // of the sea
  engine::Vec2 here{0.0f};   // the ship that the player follows
  double heading = 0.0;      // its own
  double view = 0.0;         // where the camera looks
  double spot_radius = 0.0;  // within which ships show up
  bool stormy = false;       // the match has a storm
  Circle safe, next;
  std::vector<Crate> crates;  // nearest first
  std::vector<Dot> ships;
  std::vector<engine::Vec2> new_legends;  // ships anywhere that have just become legendary
};

class MapWatch {
 public:
  explicit MapWatch(Match& match);

  void frame(double view_angle, double dt);
  const MapSight& sight() const { return _sight; }

 private:
  void find_crates();
  void find_ships();

  Match& _match;
  MapSight _sight;
  double _crates_age;
  std::vector<int> _near_loot;
  std::vector<Ship*> _near_ships, _spotted;
};

}  // namespace kav
