// Ships that have lost more than half their hull burn, the more fiercely the less they have left, until the sea puts
// them out. There are only so many fires: the nearest ships get them, and those about to go down before others.
#pragma once

#include "game/naval/show/fleet_show.h"
#include "game/presentation/show/kav_fx.h"

namespace kav {

// How strongly a hull burns: 0 from half its strength on, else 0.3 to 1.
double fire_intensity(const ShipState& state);

class ShipFires {
 public:
  ShipFires(Fx& fx, const engine::Scene& scene, const Sim& sim, const FleetShow& fleet, const Models& models);

  void frame(double dt);  // after the fleet

  int burning() const;  // ships with a fire
  bool burns(const Ship& ship) const { return std::ranges::find(_fires, &ship, &Fire::ship) != _fires.end(); }

 private:
  struct Fire {
    FxEffect* effect;
    const Ship* ship = nullptr;  // none: free
    double intensity = 0.0;
    double free_since = 0.0;
  };
  struct Candidate {
    const Ship* ship;
    double intensity, rank;
  };

  void rank_ships();
  void assign();
  Fire* fire_of(const Ship& ship);
  Fire* free_fire();
  void put_out(Fire& fire);
  void style(Fire& fire, double intensity) const;
  void shine(const Fire& fire) const;

  Fx& _fx;
  const engine::Scene& _scene;
  const Sim& _sim;
  const FleetShow& _fleet;
  const Models& _models;
  std::vector<Fire> _fires;
  std::vector<Candidate> _candidates;  // best first
  double _next_assignment = 0.0;       // s
};

}  // namespace kav
