// Ships and all modules that act on them, for tests that step only what they look at.
#pragma once

#include "game/loot/kav_loot.h"
#include "game/naval/kav_boarding.h"
#include "game/naval/kav_combat.h"
#include "game/naval/kav_sim.h"
#include "game/world/kav_storm.h"
#include "game/world/kav_world.h"

namespace kav {

struct Sea {
  Sea(Mode mode, int ships) : Sea(mode, ships, World(mode, engine::Random(3))) {}
  Sea(Mode mode, int ships, World its_world, Role role = Role::LOCAL)
      : world(std::move(its_world)),
        storm(mode, engine::Random(3), events),
        loot(mode, world, engine::Random(3)),
        sim(mode, role, engine::Random(3)) {
    sim.setup(world, storm, combat, boarding, loot, models, events);
    combat.setup(sim, models, boarding, events);
    boarding.setup(sim, events);
    loot.setup(sim, events);
    sim.spawn_ships(ships, "You");
  }

  const Models models{engine::Value()};
  MatchEvents events;
  World world;
  Storm storm;
  Combat combat{engine::Random(3)};
  Boarding boarding{100, engine::Random(3)};
  Loot loot;
  Sim sim;
};

}  // namespace kav
