// When a captain uses the supplies aboard: in peace as the bars need it, in a fight only while the guns have to be
// silent anyway.
#pragma once

#include "game/bots/gunnery.h"

namespace kav::bots {

class Supplies {
 public:
  Supplies(Guild& guild, const Gunnery& gunnery) : _guild(guild), _gunnery(gunnery) {}

  void think(Brain& b, bool reeling);

 private:
  bool can_repair(const Ship& ship) const;
  std::optional<Supply> choose_in_peace(const Brain& b) const;
  std::optional<Supply> choose_in_fight(const Brain& b) const;
  double lull_s(const Brain& b) const;
  void use(Brain& b, Supply kind, bool calm);

  Guild& _guild;
  const Gunnery& _gunnery;
};

}  // namespace kav::bots
