// The bot captains. Whoever has a ship whose controller is "bot" is sailed from here.
//
// A captain sees and does only what a player could: he sets throttle and rudder, fires, uses supplies and takes
// loot. He decides twice a second, and ten times where a player is near; the helm follows in every step.
#pragma once

#include <memory>

#include "engine/random.h"

namespace kav {

class Combat;
class Loot;
class Ship;
class Sim;
class Storm;
class World;
struct MatchEvents;

namespace bots {
struct Brain;
struct Counts;
struct Tuning;
}  // namespace bots

class Bots {
 public:
  Bots(Sim& sim, Combat& combat, Loot& loot, const World& world, const Storm& storm, MatchEvents& events,
       engine::Random rng);
  ~Bots();

  void tick(double dt);

  // What a captain is up to; nullptr for a ship that no bot has sailed.
  const bots::Brain* brain(const Ship& ship) const;
  const bots::Counts& counts() const;
  bots::Tuning& tuning();  // of this match

 private:
  class Crew;
  std::unique_ptr<Crew> _crew;
};

}  // namespace kav
