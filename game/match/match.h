// One match: its modules, built in a fixed order and stepped in a fixed order.
//
// Any number of matches live side by side; what they share (models, tables) never changes. The same setup
// gives the same match, step for step, on every machine and whether or not anybody watches.
#pragma once

#include <cstdint>
#include <optional>

#include "game/bots/kav_bots.h"
#include "game/loot/kav_loot.h"
#include "game/naval/kav_boarding.h"
#include "game/naval/kav_combat.h"
#include "game/naval/kav_sim.h"
#include "game/world/kav_storm.h"
#include "game/world/kav_world.h"

namespace kav {

// Steers the player's ship.
class MatchInput {
 public:
  virtual ~MatchInput() = default;
  virtual void tick(double dt) = 0;
};

// A lesson that is held in the match: it moves what it stages, and sees what came of it.
class MatchLesson {
 public:
  virtual ~MatchLesson() = default;
  virtual void tick(double dt) = 0;        // the clock has moved, the ships haven't
  virtual void after_step(double dt) = 0;  // all is settled, eliminations too
};

class Match {
 public:
  Match(const MatchSetup& setup, const Models& models);
  Match(const MatchSetup& setup, const Models& models, World given_world);

  void step();

  // Over every ship's place, helm, hull and cargo: equal after each step of two runs of one setup.
  std::uint32_t digest() const;

  const MatchSetup setup;
  const Rules::Fixed rules_fixed;
  MatchEvents events;
  World world;
  Storm storm;

 private:
  HarpoonLines _lines;  // Combat's. The sim has to know who is tied to whom

 public:
  Sim sim;
  Boarding boarding;
  Combat combat;
  Loot loot;
  std::optional<Bots> bots;  // none on a replica
  MatchInput* input = nullptr;
  MatchLesson* lesson = nullptr;
  int steps_run = 0;
};

}  // namespace kav
