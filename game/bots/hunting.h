// Following a prey: to harpoon and board it, or to shoot it from a distance.
#pragma once

#include "game/bots/gunnery.h"

namespace kav::bots {

class Hunting {
 public:
  Hunting(Guild& guild, Helm& helm, Gunnery& gunnery) : _guild(guild), _helm(helm), _gunnery(gunnery) {}

  // Sets the brain's `boards`, and harpoons the prey when all fits.
  void follow(Brain& b, Ship& prey);

 private:
  bool wants_to_board(const Brain& b, const Ship& prey) const;
  bool may_harpoon(const Brain& b, const Ship& prey) const;
  void approach(Brain& b, Ship& prey);

  Guild& _guild;
  Helm& _helm;
  Gunnery& _gunnery;
};

}  // namespace kav::bots
