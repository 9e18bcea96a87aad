// What the captains of one match share: its modules, their clock, their generator, and what they count.
#pragma once

#include "engine/random.h"
#include "game/bots/brain.h"
#include "game/bots/tuning.h"
#include "game/loot/kav_loot.h"
#include "game/naval/kav_combat.h"
#include "game/naval/kav_sim.h"
#include "game/world/kav_storm.h"
#include "game/world/kav_world.h"

namespace kav::bots {

// Over all captains of the match, for whoever judges how they play.
struct Counts {
  int hunts = 0, flights = 0;
  int broadsides = 0, harpoons = 0, harpoons_again = 0;
  engine::ByKind<Choice, int> choices;
  int calm_supplies = 0, fight_supplies = 0;
  int rams = 0, unsticks = 0;
};

struct Guild {
  Guild(Sim& its_sim, Combat& its_combat, Loot& its_loot, const World& its_world, const Storm& its_storm,
        engine::Random its_rng)
      : sim(its_sim), combat(its_combat), loot(its_loot), world(its_world), storm(its_storm), rng(its_rng) {
    humans.reserve(sim.ships().size());
  }

  Sim& sim;
  Combat& combat;
  Loot& loot;
  const World& world;
  const Storm& storm;
  engine::Random rng;
  Tuning tuning = TUNING;
  Counts counts;
  double now = 0.0;
  const double storm_s = storm_seconds(sim.mode());  // the whole storm; 0 without one
  std::vector<Ship*> humans;                         // afloat, as the step found them

  bool is_practice() const { return sim.mode_cfg().easy_bots; }
  const Calendar& calendar() const { return tuning.calendar(sim.mode()); }
};

inline double half_length(const Ship& ship) { return 0.45 * ship.hull_length(); }  // the ends are narrow
inline double hull_share(const Ship& ship) { return ship.state.hull_hp / std::max(1.0, ship.state.hull_max); }

inline bool in_cannon_range(const Ship& a, const Ship& b) {
  return engine::length_squared(a.pos2() - b.pos2()) <= CANNON.range * CANNON.range;
}

// Whether a prey is worth following into the storm, or staying in it for.
inline bool is_worth_the_storm(const Brain& b, const Ship& prey) {
  return b.licence.final_hunt || (b.licence.late_fight && in_cannon_range(b.ship, prey));
}

// The last attacker while the captain answers him: after his reaction time, and not for ever.
inline Ship* answered_attacker(const Guild& guild, const Brain& b) {
  const double since = guild.now - b.attack_at;
  const bool answers = b.attacker && b.attacker->afloat() && since >= b.character.reaction_s &&
                       since < guild.tuning.attention.retaliate_s;
  return answers ? b.attacker : nullptr;
}

}  // namespace kav::bots
