// How badly one viewer needs to hear of each ship now. He sees those near him move in every snapshot, those farther
// away now and then, and the farthest not at all.
#pragma once

#include "game/net/snapshot_feed.h"
#include "game/server/fleet_picture.h"

namespace kav {

// From where a captain looks.
struct Vantage {
  int own = -1, watched = -1;  // ships; he watches his own, or another one when his own is lost
  engine::Vec2 pos{0.0f};      // of the watched one
};

class Interest {
 public:
  Interest(int ships, bool harbour);

  void look_out_for(int ship, int step) { _feared_at[ship] = step; }  // for some seconds from now on

  // For every ship what wire::SnapshotNews wants. Good until the next call.
  std::span<const float> weigh(const FleetPicture& fleet, const Vantage& lookout, const wire::SnapshotFeed& told,
                               int step);

 private:
  const bool _harbour;
  std::vector<int> _feared_at;  // by ship: the step
  std::vector<float> _urgency;  // by ship
};

}  // namespace kav
