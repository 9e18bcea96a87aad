// One match: its modules, built in a fixed order and stepped in a fixed order.
//
// Any number of matches live side by side; what they share (models, tables) never changes.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "game/bots/kav_bots.h"
#include "game/core/kav_sim.h"
#include "game/naval/kav_boarding.h"
#include "game/naval/kav_combat.h"
#include "game/world/kav_loot.h"
#include "game/world/kav_storm.h"
#include "game/world/kav_world.h"

namespace kav {

struct MatchSetup {
  Mode mode = Mode::QUICK;
  std::uint64_t seed = 0;
  int ships = 1;
  Role role = Role::LOCAL;
};

// Steers the player's ship once a step, between the bots and the storm.
class MatchInput {
 public:
  virtual ~MatchInput() = default;
  virtual void tick(double dt) = 0;
};

class Match {
 public:
  Match(const MatchSetup& setup, const Models& models, MatchCues& cues);

  void step(double dt);

  // Sum over every ship's place, helm, hull and cargo. Two runs of one seed have the same after each step.
  std::uint32_t digest();

  const MatchSetup setup;
  World world;
  Storm storm;
  Combat combat;
  Boarding boarding;
  Loot loot;
  Sim sim;
  std::optional<Bots> bots;  // not on a replica
  MatchInput* input = nullptr;
  int steps_run = 0;
};

}  // namespace kav
