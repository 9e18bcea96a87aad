// Water that the bows of fast ships throw up: the nearest few have it.
#pragma once

#include "game/naval/show/fleet_show.h"
#include "game/presentation/show/kav_fx.h"

namespace kav {

class BowSpray {
 public:
  BowSpray(Fx& fx, const engine::Scene& scene, const Sim& sim, const FleetShow& fleet, const Models& models);

  void frame();  // after the fleet and the camera

  bool sprays(const Ship& ship) const { return std::ranges::find(_sprays, &ship, &Spray::ship) != _sprays.end(); }

 private:
  struct Spray {
    FxEffect* effect;
    const Ship* ship = nullptr;  // none: free
  };
  struct Runner {
    const Ship* ship = nullptr;
    double away = 0.0;
  };
  void find_runners();
  void throw_up(Spray& spray);

  const engine::Scene& _scene;
  const Sim& _sim;
  const FleetShow& _fleet;
  const Models& _models;
  std::vector<Spray> _sprays;
  std::vector<Runner> _runners;  // the nearest first
};

}  // namespace kav
