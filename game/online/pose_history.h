// Where the ships of a replica have been in the last half second, as snapshots told it, and from that where they are at
// any moment between two of them or a little later.
#pragma once

#include <optional>
#include <vector>

#include "engine/fixed_list.h"
#include "engine/maths.h"

namespace kav {

struct SailingPose {
  engine::Vec2 pos{0.0f};
  double yaw = 0.0, speed = 0.0;
  engine::Vec2 drift{0.0f};  // velocity beyond what the ship sails

  engine::Vec2 velocity() const;
  SailingPose after(double seconds, double turn) const;  // turning by so much in a second
};
SailingPose blend(const SailingPose& a, const SailingPose& b, double share);  // `share` of b

class PoseHistory {
 public:
  explicit PoseHistory(std::size_t ships) : _tracks(ships) {}

  void add(int ship, double step, const SailingPose& pose);
  void add_nothing(int ship, double step);  // a snapshot tells nothing new of the ship
  void forget(int ship) { _tracks[ship] = {}; }
  std::optional<SailingPose> pose_at(int ship, double step) const;  // nothing for a ship that nothing has told of

 private:
  struct Sample {
    double step = 0.0;
    SailingPose pose;
  };
  struct Track {
    engine::FixedList<Sample, 8> samples;  // oldest first
    int quiet = 0;                         // snapshots since then that told nothing new

    double last_gap() const;   // steps
    double last_turn() const;  // radians a second
  };
  std::vector<Track> _tracks;  // by ship
};

}  // namespace kav
