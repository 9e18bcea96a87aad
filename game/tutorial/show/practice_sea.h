// How the lesson sea is fitted out: a buoyed channel to the island with the first cache, a pier and a flag there, a
// flag on the instructor's ship, and bullseyes on those that are there to be shot at.
#pragma once

#include "game/naval/show/fleet_show.h"
#include "game/tutorial/tutorial_sea.h"

namespace kav {

class PracticeSea {
 public:
  // With the player where his voyage begins.
  PracticeSea(engine::Scene& scene, const Ocean& ocean, const FleetShow& fleet, const Match& match,
              const TutorialSea& sea);

  void frame();

 private:
  void lay_channel(const engine::Vec2& start, const engine::Vec2& to_island, double length);
  void build_pier(const World& world, const IslandInfo& island, const engine::Vec2& outward);

  const Ocean& _ocean;
  const FleetShow& _fleet;
  const Ship& _instructor;
  std::vector<const Ship*> _targets;
  engine::Node& _root;
  engine::InstancesNode &_red_buoys, &_green_buoys, &_bullseyes;
  engine::MeshNode& _ensign;                          // the instructor's
  std::vector<engine::Vec2> _to_starboard, _to_port;  // the channel's buoys, as one comes in
};

}  // namespace kav
