// Sails the ship of an absent captain: keeps it afloat and out of the storm, and only answers fire.
#pragma once

#include "game/bots/gunnery.h"

namespace kav::bots {

class Caretaker {
 public:
  Caretaker(Guild& guild, Helm& helm, Gunnery& gunnery) : _guild(guild), _helm(helm), _gunnery(gunnery) {}

  void sail(Brain& b, Ship* hooked_by);

 private:
  void stay_safe(Brain& b);
  void mend(Ship& ship);
  void answer_fire(const Brain& b);

  Guild& _guild;
  Helm& _helm;
  Gunnery& _gunnery;
};

}  // namespace kav::bots
