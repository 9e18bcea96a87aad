// Harpoon ropes: from each launcher to where its harpoon sits or flies, and the loose ends when one is cut.
//
// The graphics card bends them, so a rope costs one instance.
#pragma once

#include "game/naval/kav_combat.h"
#include "game/naval/show/fleet_show.h"

namespace kav {

// A rope that sags and trembles by so much in its middle; its mesh is rope_mesh().
engine::InstancesNode::Instance rope(const engine::Vec3& from, const engine::Vec3& to, double sag, double tremble = 0.0,
                                     double phase = 0.0);
engine::MeshRef rope_mesh();

class Ropes : public engine::Listener {
 public:
  Ropes(engine::Scene& scene, const Combat& combat, const FleetShow& fleet, const Models& models);

  void listen(MatchEvents& events);
  // `since_step` as for FleetShow.
  void frame(double dt, double since_step);

  const std::vector<engine::InstancesNode::Instance>& drawn() const { return _node.instances; }

 private:
  struct Held {
    HarpoonLine line;
    double slack;
    bool stands;
  };
  struct LooseEnd {
    const Ship* ship;
    engine::Vec3 root;  // in its frame
    engine::Vec3 tip, velocity;
    double t = 0.0;
  };

  engine::Vec3 launcher_muzzle(const Ship& ship, int launcher, int level) const;
  engine::Vec3 at(const Ship& ship, const engine::Vec3& local) const { return _fleet.drawn_ship(ship.id()).at(local); }
  void hold(const HarpoonLine& line, double dt);
  void part(const HarpoonLine& line);
  void swing(double dt);
  void draw(const engine::Vec3& from, const engine::Vec3& to, double sag, double tremble = 0.0, double phase = 0.0);

  const engine::Scene& _scene;
  const Combat& _combat;
  const FleetShow& _fleet;
  const Models& _models;
  engine::InstancesNode& _node;
  std::vector<Held> _held;
  std::vector<LooseEnd> _loose;  // oldest first
};

}  // namespace kav
