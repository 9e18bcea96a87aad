// What to do on an enemy's harpoon line: cut it, shoot it out, run against it, or let the boarding come.
#pragma once

#include "game/bots/gunnery.h"

namespace kav::bots {

class Hooked {
 public:
  Hooked(Guild& guild, Helm& helm, Gunnery& gunnery) : _guild(guild), _helm(helm), _gunnery(gunnery) {}

  // Chooses now and then, and acts on the choice.
  void answer(Brain& b, Ship& attacker);

 private:
  Choice choose(const Brain& b, const Ship& attacker);
  Choice best_choice(const Brain& b, const Ship& attacker) const;
  bool is_bad_way_out(const Brain& b, const Ship& attacker) const;

  Guild& _guild;
  Helm& _helm;
  Gunnery& _gunnery;
};

}  // namespace kav::bots
