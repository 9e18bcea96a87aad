// What flies in a fight: cannonballs, and harpoons with their ropes.
#pragma once

#include "game/naval/show/ropes.h"

namespace kav {

class CombatShow {
 public:
  CombatShow(engine::Scene& scene, const Combat& combat, const FleetShow& fleet, const Models& models);

  void listen(MatchEvents& events) { _ropes.listen(events); }
  // `since_step` as for FleetShow, after which it runs.
  void frame(double dt, double since_step);

 private:
  bool in_reach(const engine::Vec3& pos) const;
  void draw_ball(const Projectile& ball, float ahead);

  const engine::Scene& _scene;
  const Combat& _combat;
  engine::InstancesNode &_balls, &_trails, &_spears;
  Ropes _ropes;
};

}  // namespace kav
