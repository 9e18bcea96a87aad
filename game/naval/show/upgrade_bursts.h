// A ship that has reached another level shines, and so does whatever a find has improved aboard, one piece after
// another. Nothing of it hides how a deck battle ends: it waits until the ship is free.
#pragma once

#include "game/naval/show/fleet_show.h"
#include "game/naval/show/match_fx.h"

namespace kav {

class UpgradeBursts : public engine::Listener {
 public:
  UpgradeBursts(MatchFx& fx, const Sim& sim, const FleetShow& fleet, const Models& models);

  void listen(MatchEvents& events);
  void frame(double dt);  // after the fleet

  std::size_t waiting(const Ship& ship) const { return _queues[static_cast<std::size_t>(ship.id())].waiting.size(); }

 private:
  struct Waiting {
    SlotKey slot;
    int level = 0;
    double seconds = 0.0;  // that it has waited
  };
  struct Queue {                             // of one ship
    engine::FixedList<Waiting, 16> waiting;  // the oldest first
    double pause = 0.0;                      // s until the next
    bool grown = false;                      // to another level
  };
  void on_upgraded(const Upgrade& news);
  Queue& queue_of(const Ship& ship) { return _queues[static_cast<std::size_t>(ship.id())]; }
  void play(const Ship& ship, const Waiting& burst);

  MatchFx& _fx;
  const Sim& _sim;
  const FleetShow& _fleet;
  const Models& _models;
  std::vector<Queue> _queues;  // by ship id
};

}  // namespace kav
