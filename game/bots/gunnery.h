// Broadsides: where to lie for one, when to fire, and when the next one is ready.
#pragma once

#include "game/bots/helm.h"

namespace kav::bots {

class Gunnery {
 public:
  Gunnery(Guild& guild, Helm& helm) : _guild(guild), _helm(helm) {}

  // A course that keeps the target abeam and in a ring about it.
  void circle(Brain& b, const Ship& target, const Range& ring);
  // The target square abeam, slowly, whatever the distance.
  void lie_abeam(Brain& b, const Ship& target);

  void fire(const Brain& b);                  // at the target or an attacker, if a side bears
  void fire_at(const Brain& b, Ship& enemy);  // if a side bears, and nothing speaks against it

  bool can_fire_now(const Brain& b) const;
  double seconds_to_broadside(const Brain& b) const;  // that would bear; infinite with nobody in range
  bool has_enemy_in_range(const Brain& b) const;

 private:
  Ship* enemy_to_fire_at(const Brain& b) const;
  bool saves_shot(const Brain& b) const;

  Guild& _guild;
  Helm& _helm;
};

}  // namespace kav::bots
