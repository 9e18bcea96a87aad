// The helm of every bot's ship: takes it where its captain wants, clear of shores and other ships.
//
// steer() runs for every ship in every step and is kept cheap. What looks around runs once for each decision and
// holds until the next.
#pragma once

#include "game/bots/chart.h"

namespace kav::bots {

class Helm {
 public:
  explicit Helm(Guild& guild);

  // --- orders -------------------------------------------------------------------------------------------
  void sail_to(Brain& b, const engine::Vec2& goal, int throttle);  // and through it
  void stop_at(Brain& b, const engine::Vec2& goal, double radius, int throttle);
  void moor_at(Brain& b, int island, const engine::Vec2& shore, int throttle);
  void take_shelter(Brain& b, int throttle);  // to the nearest place well inside the next circle
  void heave_to(Brain& b);                    // stops where it is

  // --- once for each decision ---------------------------------------------------------------------------
  // Begins to back out when the ship has made no way for a while. One that is held can't.
  void check_progress(Brain& b, double interval, bool held);
  // Brakes before shores and hulls, and dodges hulls.
  void look_ahead(Brain& b, double interval);

  // --- every step ---------------------------------------------------------------------------------------
  void steer(Brain& b, double dt);

 private:
  void set_goal(Brain& b, engine::Vec2 goal, int throttle);
  void turn_clear_of_islands(Brain& b);
  void watch_shore(Brain& b, double interval);
  void watch_hulls(Brain& b);
  void start_backing_out(Brain& b);
  void back_out(Brain& b, double dt);

  Guild& _guild;
  const Chart _chart{_guild};
  std::vector<Ship*> _near;
};

}  // namespace kav::bots
