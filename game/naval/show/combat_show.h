// What is seen of a fight: cannonballs and harpoons in flight, their ropes, and smoke, splashes and flashes where the
// match says that something happened.
#pragma once

#include "game/naval/show/ropes.h"
#include "game/rules/slot_key.h"

namespace kav {

class CombatShow {
 public:
  CombatShow(engine::Scene& scene, const Combat& combat, const FleetShow& fleet, const Ocean& ocean, Puffs& puffs,
             const Models& models);

  // `since_step` as for FleetShow, after which it runs.
  void frame(double dt, double since_step);

  void muzzle(const Ship& ship, SlotKey slot, const engine::Vec3& pos, const engine::Vec3& direction);
  void hit(const Ship& ship, const engine::Vec3& pos, const engine::Vec3& normal, double shield, double hull);
  void flash(const engine::Vec3& pos, double size);
  void spark(const engine::Vec3& pos);
  void splash(const engine::Vec3& pos);

 private:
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
