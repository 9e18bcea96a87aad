// How a room's ships and loot lie at one step: what all its captains' snapshots of that step are made from.
#pragma once

#include "game/match/match.h"
#include "game/net/fleet_log.h"
#include "game/net/snapshot.h"

namespace kav {

class FleetPicture {
 public:
  explicit FleetPicture(const Match& match);

  void take();  // of the ships as they are now

  const wire::FleetLog& log() const { return _log; }
  int ships() const { return _log.ships(); }
  // Whether the ship is to be seen at all: afloat, or lost not long ago.
  bool is_shown(int ship) const { return _places[ship].shown; }
  int shown() const { return _shown; }  // how many are
  const engine::Vec2& pos(int ship) const { return _places[ship].pos; }
  const std::vector<wire::HookLine>& lines() const { return _lines; }
  const std::vector<wire::TowedPair>& pairs() const { return _pairs; }
  const std::vector<wire::CrateSpot>& loot() const { return _loot; }  // crates and barrels
  int alive() const { return _alive; }                                // ships

 private:
  struct Place {
    engine::Vec2 pos{0.0f};
    bool shown = false;
    unsigned flags = 0;  // of wire::ShipFlag, that follow from lines and battles
  };

  void take_lines();
  wire::ShipSight sight_of(const Ship& ship) const;

  const Match& _match;
  wire::FleetLog _log;
  std::vector<Place> _places;  // by ship
  int _shown = 0;
  std::vector<wire::HookLine> _lines;
  std::vector<wire::TowedPair> _pairs;
  std::vector<wire::CrateSpot> _loot;
  int _alive = 0;
};

// What only the captain of a ship is told, and whoever watches him.
wire::OwnRecord own_record(const Match& match, const Ship& ship);

}  // namespace kav
