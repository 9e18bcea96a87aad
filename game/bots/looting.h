// Which loot a captain goes for, and how he gets it.
//
// What he is on his way to he claims, so that no other bot goes there as well. Players ignore claims.
#pragma once

#include "game/bots/helm.h"
#include "game/bots/storm_sense.h"

namespace kav::bots {

class Looting {
 public:
  Looting(Guild& guild, Helm& helm);

  // Sails for loot or waits beside it. False when nothing is worth it.
  bool go(Brain& b, double interval, Urgency urgency);
  void release(Brain& b);

 private:
  bool keeps(const Brain& b, Urgency urgency) const;
  void choose(Brain& b, Urgency urgency);
  bool visit(Brain& b, const LootEntity& cache, double interval);
  void give_up(Brain& b);
  bool sail_through(Brain& b, const LootEntity& floating, double interval);

  bool is_claimed_by_other(const Brain& b, const LootEntity& entity) const;
  bool is_ignored(const Brain& b, int id) const;
  bool is_in_reach(const Brain& b, const LootEntity& entity, double distance) const;
  bool leaves_time(const Brain& b, const LootEntity& entity, double distance, Urgency urgency) const;
  double most_worth(const Brain& b, const LootEntity& entity) const;
  double worth(const Brain& b, const LootEntity& entity) const;
  double worth(const Brain& b, LootKind kind, int level, double useful, double total) const;
  double kit_bonus(const ShipState& s, const LootEntity& entity) const;

  Guild& _guild;
  Helm& _helm;
  std::vector<int> _near;
};

}  // namespace kav::bots
