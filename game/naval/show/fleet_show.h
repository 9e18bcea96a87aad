// All ships of a match as players see them.
#pragma once

#include "game/naval/kav_boarding.h"
#include "game/naval/kav_sim.h"
#include "game/naval/show/drawn_ship.h"

namespace kav {

// What the quality setting says about the ships.
struct FleetQuality {
  double weapon_reach = 0.6;  // share of the usual distance up to which guns and other small pieces are drawn
  double faces = 45.0;        // m, up to which people have all their buttons
  double distant = INFINITY;  // m, from where on ships are little more than a shape
};

class FleetShow : public engine::Listener {
 public:
  FleetShow(engine::Scene& scene, const Sim& sim, const Boarding& boarding, const ShipParts& parts, Ocean& ocean);

  void listen(MatchEvents& events);
  void apply_quality(const FleetQuality& quality) { _quality = quality; }

  // `steps`: how many the match has run since the last frame; `since_step`: match seconds since the last of them.
  // `followed`: by the camera, which stays with a ship for a while when it is lost.
  void frame(double dt, int steps, double since_step, const Ship& followed);

  const DrawnShip& drawn_ship(int id) const { return _views[static_cast<std::size_t>(id)]; }

 private:
  DrawnShip& view(const Ship& ship) { return _views[static_cast<std::size_t>(ship.id())]; }
  void on_eliminated(const Elimination& news);
  void on_hit(const Hit& hit);
  void on_supply_used(Ship& ship, const SupplyUseResult& use);

  const engine::Scene& _scene;
  const Sim& _sim;
  const Boarding& _boarding;
  FleetQuality _quality;
  std::vector<DrawnShip> _views;  // by ship id
};

}  // namespace kav
