// How badly one viewer needs to hear of each ship now. He sees those near him move in every snapshot, those farther
// away now and then, and the farthest not at all.
#pragma once

#include "game/server/fleet_picture.h"

namespace kav {

// From where a captain looks.
struct Vantage {
  int own = -1, watched = -1;  // ships; he watches his own, or another one when his own is lost
  engine::Vec2 pos{0.0f};      // of the watched one
};

class Interest {
 public:
  explicit Interest(bool harbour) : _harbour(harbour) {}

  void look_out_for(int ship, int step);  // for some seconds from now on

  // Writes for every ship what wire::SnapshotNews wants, for snapshot number `seq`.
  void weigh(const FleetPicture& fleet, const Vantage& from, int seq, int step, std::vector<float>& urgency);

 private:
  struct Feared {
    int ship, until;  // the step
  };

  const bool _harbour;
  std::vector<Feared> _feared;
};

}  // namespace kav
