// What is seen of a fight: cannonballs and harpoons in flight, their ropes, and smoke, splashes and flashes where the
// match says that something happened.
#pragma once

#include "game/naval/show/ropes.h"

namespace kav {

class CombatShow : public engine::Listener {
 public:
  CombatShow(engine::Scene& scene, const Combat& combat, const FleetShow& fleet, const Ocean& ocean, Puffs& puffs,
             const Models& models);

  void listen(MatchEvents& events);
  // `since_step` as for FleetShow, after which it runs.
  void frame(double dt, double since_step);

 private:
  void on_shot(const Shot& shot);
  void on_hit(const Hit& hit);
  void on_splashed(const Splash& splash);
  void on_harpooned(const Harpooned& news);
  void on_harpoon_glanced(const Hit& hit);

  bool in_reach(const engine::Vec3& pos) const;
  void draw_ball(const Projectile& ball, float ahead);

  const engine::Scene& _scene;
  const Combat& _combat;
  const FleetShow& _fleet;
  const Ocean& _ocean;
  Puffs& _puffs;
  engine::InstancesNode &_balls, &_trails, &_spears;
  Ropes _ropes;
};

}  // namespace kav
