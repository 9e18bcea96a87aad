// The helm of every bot's ship: steers for the goal that its captain chose, round islands and other ships.
//
// steer() runs for every ship in every step and is kept cheap; what looks around runs once for each decision and
// holds until the next.
#pragma once

#include "game/bots/sea.h"
#include "game/world/kav_island_grid.h"

namespace kav::bots {

class Helm {
 public:
  explicit Helm(Sea& sea);

  // --- orders -------------------------------------------------------------------------------------------
  void sail_to(Brain& b, const engine::Vec2& goal, int throttle);  // and through it
  void stop_at(Brain& b, const engine::Vec2& goal, double radius, int throttle);
  void heave_to(Brain& b);                    // stops where she is
  void take_shelter(Brain& b, int throttle);  // to the nearest place well inside the next circle
  // Where to lie to reach an island's shore.
  engine::Vec2 mooring(const Ship& ship, int island, const engine::Vec2& shore) const;

  // --- once for each decision ---------------------------------------------------------------------------
  // Begins to back out when the ship has made no way for a while. A held ship can't.
  void check_progress(Brain& b, double interval, bool held);
  // Brakes before shores and hulls, and dodges hulls.
  void look_ahead(Brain& b, double interval);

  // --- every step ---------------------------------------------------------------------------------------
  void steer(Brain& b, double dt);

 private:
  struct Obstacle {
    IslandCircle island;
    double clearance;  // from its centre
  };

  struct Approach;

  static Approach approach(const Ship& ship, const Ship& other);
  void set_goal(Brain& b, engine::Vec2 goal, int throttle);
  engine::Vec2 way_round_islands(Brain& b, const engine::Vec2& goal) const;
  std::optional<Obstacle> first_island(const Ship& ship, const engine::Vec2& goal) const;
  void turn_in_free_water(Brain& b);
  bool has_room_to_turn(const Ship& ship, const engine::Vec2& beam) const;
  double free_water(const Ship& ship, double horizon) const;
  void watch_shore(Brain& b, double interval);
  void watch_hulls(Brain& b);
  void start_backing_out(Brain& b);
  void back_out(Brain& b, double dt);

  Sea& _sea;
  const IslandGrid _islands;
  std::vector<Ship*> _near;
};

}  // namespace kav::bots
