// A crew that fills its shield or mends its hull: a ring around the ship tells how far it is, light rises from a keg,
// or chips fly where planks are nailed on; and stars when it is done.
#pragma once

#include "engine/show/glide.h"
#include "game/naval/show/fleet_show.h"
#include "game/presentation/show/kav_fx.h"

namespace kav {

class SupplyFx : public engine::Listener {
 public:
  SupplyFx(Fx& fx, engine::Scene& scene, const FleetShow& fleet, const Models& models);

  void listen(MatchEvents& events);
  void frame(double dt);  // after the fleet

  std::size_t uses() const { return _uses.size(); }  // that are to be seen

 private:
  struct Use {
    const Ship* ship;
    Bar bar;
    double side;       // of the ship at which its crew works: 1 port, −1 starboard
    FxEffect* effect;  // none: it is over, or another ship has it by now
    double progress = 0.0, shown = 0.0, flash = 0.0;
    engine::Glide used;
  };

  void on_supply_used(Ship& ship, const SupplyUseResult& news);
  void start(const Ship& ship, Bar bar);
  void end(const Ship& ship, bool done);
  void celebrate(const Ship& ship, Bar bar);
  bool goes_on(const Use& use) const;
  void draw(const Use& use);

  engine::Vec3 work_place(const Ship& ship, Bar bar, double side) const;

  const engine::Scene& _scene;
  const FleetShow& _fleet;
  const Models& _models;
  FxPool _shields, _repairs, _done;
  engine::InstancesNode &_rings, &_kegs, &_planks;
  std::vector<Use> _uses;
};

}  // namespace kav
