// The storm: a safe circle that closes phase by phase, and what it does to those outside.
#pragma once

#include "engine/random.h"
#include "engine/signal.h"
#include "game/core/kav_config.h"

namespace kav {

class Storm {
 public:
  Storm(Mode mode, engine::Random rng);

  void start();
  void tick(double dt);

  bool enabled() const;  // the mode has a storm
  bool is_started() const;
  engine::Vec2 safe_center() const;
  double safe_radius() const;  // 1000000 while the storm is off
  engine::Vec2 next_center() const;
  double next_radius() const;
  int phase() const;
  int phase_count() const;
  double seconds_to_next() const;
  bool is_shrinking() const;
  double elapsed() const;
  double damage_per_second() const;
  bool is_inside_storm(const engine::Vec2& pos) const;
  double storm_factor_at(const engine::Vec2& pos) const;   // 0 well inside the circle, 1 well outside
  double distance_to_wall(const engine::Vec2& pos) const;  // positive inside the circle

  struct PhaseNews {
    int index;
    engine::Vec2 next_center;
    double next_radius, wait_s, shrink_s;
  };
  engine::Signal<const PhaseNews&> phase_changed;
  engine::Signal<bool> closing;  // true when the circle begins to shrink, false when it stops
};

}  // namespace kav
