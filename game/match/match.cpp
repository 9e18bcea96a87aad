#include "game/match/match.h"

#include <cstring>

#include "engine/hash.h"

namespace kav {

namespace {

// Each module draws from a generator of its own, so that a change in one leaves the others alone.
engine::Random generator(const MatchSetup& setup, std::uint64_t module_seed) {
  return engine::Random(setup.seed + module_seed);
}

template <class T>
std::uint32_t add(std::uint32_t digest, const T& value) {
  std::array<char, sizeof(T)> bytes;
  std::memcpy(bytes.data(), &value, sizeof(T));
  return engine::fnv1a({bytes.data(), bytes.size()}, digest);
}

}  // namespace

Match::Match(const MatchSetup& match_setup, const Models& models)
    : setup{match_setup.mode, match_setup.seed, std::max(1, match_setup.ships), match_setup.role},
      world(setup.mode, generator(setup, MODULE_SEEDS.world)),
      storm(setup.mode, generator(setup, MODULE_SEEDS.storm), events),
      combat(generator(setup, MODULE_SEEDS.combat)),
      boarding(setup.ships, generator(setup, MODULE_SEEDS.boarding)),
      loot(setup.mode, world, generator(setup, MODULE_SEEDS.loot)),
      sim(setup.mode, setup.role, generator(setup, MODULE_SEEDS.sim)) {
  sim.setup(world, storm, combat, boarding, loot, models, events);
  combat.setup(sim, models, boarding, events);
  boarding.setup(sim, events);
  loot.setup(sim, events);
  sim.spawn_ships(setup.ships, "You");
  if (setup.role != Role::REPLICA) {
    bots.emplace(sim, combat, loot, world, storm, events, generator(setup, MODULE_SEEDS.bots));
  }
}

void Match::step() {
  if (bots) bots->tick(STEP);
  if (input) input->tick(STEP);
  storm.tick(STEP);
  sim.tick(STEP);
  combat.tick(STEP);
  boarding.tick(STEP);
  loot.tick(STEP);
  sim.resolve();
  boarding.release_idle();
  ++steps_run;
}

std::uint32_t Match::digest() {
  std::uint32_t digest = engine::FNV_START;
  for (const Ship& ship : sim.ships()) {
    const ShipState& s = ship.state;
    digest = add(add(digest, ship.pos2().x), ship.pos2().y);
    digest = add(add(add(digest, ship.yaw()), ship.speed), ship.throttle);
    digest = add(add(add(digest, s.hull_hp), s.shield), s.level);
    digest = add(add(digest, s.items_collected), s.place);
  }
  return digest;
}

}  // namespace kav
