// Brings the ships of a replica to what its server's snapshots show of them, and what ties them together with them.
//
// Others are where they were a little while ago, between two snapshots. The captain's own ship is where it will be once
// the server has heard what he does now, or its helm would feel slow; but beside another ship it lies where it was at
// the others' time, or the two would overlap.
#pragma once

#include "game/match/match.h"
#include "game/net/snapshot_book.h"
#include "game/online/pose_history.h"
#include "game/online/timeline.h"

namespace kav {

class ShownFleet {
 public:
  ShownFleet(Match& match, const Timeline& timeline);

  // In each step: the captain's helm, what a snapshot tells if there is a new one, and the way of all ships.
  void steer(const wire::Helm& helm);
  void look_on() { _steers = false; }  // he has none: the match is only played back
  void read(const wire::Snapshot& snapshot, const wire::Sight& sight);
  void move();

  // Of this ship, the captain's own or the one he watches, each snapshot tells all. −1: of none.
  int told_in_full() const { return _own_id; }
  // Where something happens to a ship that isn't quite where it was when that happened.
  engine::Vec3 where_shown(const Ship& ship, const engine::Vec3& pos) const;

 private:
  struct Place {
    engine::Vec2 pos{0.0f};
    double yaw = 0.0;
  };
  struct Shown {
    bool in_sight = false;
    double known_step = 0.0, told_step = 0.0;  // of the last snapshots that knew the ship, and that had news of it
    double lag = 0.0;                          // steps by which it is shown later than others
    wire::ShipRecord record;

    std::optional<Place> seen;  // where it would be without the snapshot that has just come
    Place off;                  // from where it is to where it is shown
  };

  SailingPose pose_of(Ship& ship);
  void show(Ship& ship, const wire::ShipRecord& record, double step);
  void hide(Ship& ship);
  void show_own(const wire::OwnShip& own, const wire::ShipRecord& record, double step);
  void show_lines(const wire::Snapshot& snapshot);
  SailingPose own_pose(Ship& ship);
  void share_time(const Ship& own);

  Match& _match;
  const Timeline& _timeline;
  PoseHistory _poses;
  std::vector<Shown> _shown;  // by ship

  bool _steers = true;
  std::array<wire::Helm, 60> _helm;  // of the last steps, newest first
  int _own_id = -1;
  SailingPose _own;
  double _own_step = 0.0;
  unsigned _own_flags = 0;    // of wire::ShipFlag
  double _shared_time = 0.0;  // 0 to 1: how far the own ship lies where it was at the others' time

  std::vector<Ship*> _near;
  std::vector<HarpoonLine> _lines;
  std::vector<LinePair> _pairs;
};

}  // namespace kav
