// The bot captains. Whoever has a ship whose controller is "bot" is sailed from here.
#pragma once

#include <memory>

#include "engine/random.h"

namespace kav {

class Boarding;
class Combat;
class Loot;
class Sim;
class Storm;
class World;

class Bots {
 public:
  Bots(Sim& sim, Combat& combat, Boarding& boarding, Loot& loot, const World& world, const Storm& storm,
       engine::Random rng);
  ~Bots();

  void tick(double dt);

 private:
  struct Inner;
  std::unique_ptr<Inner> _inner;
};

}  // namespace kav
