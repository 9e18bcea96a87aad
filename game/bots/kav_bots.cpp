/*
 * Runs the captains of all ships that bots control. tick() sets the common clock, gives a brain to
 * a ship that needs one, lets it decide at its own pace and steers it in every step. Between
 * decisions the match events write into the brains who attacked, what was harpooned and how long
 * to rest, and the next decision finds it there. Brains lie in a table by ship id that is sized
 * once, and an elimination empties the victim's place.
 */
#include "game/bots/kav_bots.h"

#include "game/bots/bot_captain.h"

namespace kav {

using namespace bots;

// All captains of the match, and what they hear between their decisions.
class Bots::Crew : public engine::Listener {
 public:
  Crew(Sim& sim, Combat& combat, Loot& loot, const World& world, const Storm& storm, MatchEvents& events,
       engine::Random rng);

  void tick(double dt);
  Brain* brain(const Ship* ship);

  // Stands before the captain, who is built from it: members are initialized in the order of their
  // declaration.
  Guild guild;

 private:
  Brain& take_over(Ship& ship);
  Character draw_character(const Ship& ship);

  void on_attack(const Ship& victim, Ship& attacker);
  void on_hit(const Hit& hit);
  void on_harpooned(const Harpooned& news);
  void on_collided(const Impact& impact);
  void on_looted(const LootEntity& entity, Ship* ship);
  void on_eliminated(const Elimination& elimination);

  BotCaptain _captain{guild};
  std::vector<std::optional<Brain>> _brains;  // by ship id
};

// The table gets its size here, so the ships must be in the simulation by now, with ids below
// their number.
Bots::Crew::Crew(Sim& sim, Combat& combat, Loot& loot, const World& world, const Storm& storm, MatchEvents& events,
                 engine::Random rng)
    : guild(sim, combat, loot, world, storm, rng), _brains(sim.ships().size()) {
  events.eliminated.connect<&Crew::on_eliminated>(*this);
  events.collided.connect<&Crew::on_collided>(*this);
  events.ship_hit.connect<&Crew::on_hit>(*this);
  events.harpooned.connect<&Crew::on_harpooned>(*this);
  events.entity_looted.connect<&Crew::on_looted>(*this);
}

// --- the step -------------------------------------------------------------------------------------------

void Bots::Crew::tick(double dt) {
  guild.now = guild.sim.match_time() + dt;  // what this step leads to
  guild.sim.seats.human_ships(guild.humans);
  for (Ship* ship : guild.sim.alive_ships()) {
    std::optional<Brain>& brain = _brains[static_cast<std::size_t>(ship->id())];
    if (ship->state.controller != Controller::BOT) {
      // Repeated in each step while a human has the ship. The brain itself stays, and a bot that
      // takes the ship back goes on with it.
      if (brain) _captain.leave(*brain);  // he may come back, but nobody waits for him
      continue;
    }
    Brain& b = brain ? *brain : take_over(*ship);
    b.decide_in -= dt;
    if (b.decide_in <= 0.0) {
      const bool watched = guild.sim.seats.is_watched(ship->pos2(), LOD.bot_near_r);
      // Set before the call, because decide() is given the time that its decision has to last.
      b.decide_in = 1.0 / (watched ? BOT.decision_hz_near : BOT.decision_hz_far);
      _captain.decide(b, b.decide_in);
    }
    _captain.steer(b, dt);
  }
}

Brain* Bots::Crew::brain(const Ship* ship) {
  if (!ship) return nullptr;
  std::optional<Brain>& brain = _brains[static_cast<std::size_t>(ship->id())];
  return brain ? &*brain : nullptr;
}

Brain& Bots::Crew::take_over(Ship& ship) {
  Brain& b = _brains[static_cast<std::size_t>(ship.id())].emplace(ship, draw_character(ship));
  b.decide_in = guild.rng.real(0.0, 1.0 / BOT.decision_hz_far);  // so that not all decide in the same step
  b.progress.last = ship.pos2();
  // Copied once, so a later change to the character wouldn't reach the ship.
  ship.aim_error_deg = b.character.aim_error_deg;
  return b;
}

Character Bots::Crew::draw_character(const Ship& ship) {
  if (!guild.is_practice()) return bots::draw_character(guild.tuning, guild.rng);
  return &ship == guild.sim.player() ? practice_hunter() : draw_practice_bot(guild.rng);
}

// --- what happens to them -------------------------------------------------------------------------------

// A new attacker is answered after the reaction time, one who goes on at once.
void Bots::Crew::on_attack(const Ship& victim, Ship& attacker) {
  Brain* b = brain(&victim);
  if (!b || &victim == &attacker) return;
  // Compared before the attacker is overwritten below.
  const bool goes_on = b->attacker == &attacker && guild.now - b->attack_at <= guild.tuning.attention.retaliate_s;
  // With a reaction time of 0.8 s and a first attack at 100 s, another at 100.3 s leaves the mark
  // at 100, and one at 101 s moves it to 100.2. The mark stays fresh, but the wait never starts
  // over.
  b->attack_at = goes_on ? std::max(b->attack_at, guild.now - b->character.reaction_s) : guild.now;
  b->attacker = &attacker;
  b->hit_at = guild.now;
}

void Bots::Crew::on_hit(const Hit& hit) {
  if (hit.attacker) on_attack(hit.target, *hit.attacker);
}

void Bots::Crew::on_collided(const Impact& impact) {
  // Bumps into something other than a ship, and light ones, are nobody's attack.
  if (!impact.other || impact.damage < guild.tuning.attention.ram_damage) return;
  ++guild.counts.rams;
  on_attack(impact.ship, *impact.other);
}

void Bots::Crew::on_harpooned(const Harpooned& news) {
  Ship &victim = news.victim, &attacker = news.attacker;
  on_attack(victim, attacker);
  if (Brain* b = brain(&attacker)) {
    // With more lines out already, the time of the earlier bite stands.
    if (guild.combat.line_status(attacker).lines_out <= 1) b->bite_at = guild.now;
    b->reeled = &victim;
    b->reeled_at = guild.now;
  }
  if (Brain* b = brain(&victim)) {
    // Without a choice Hooked::answer() chooses at its next call instead of waiting for its clock.
    b->choice = Choice::NONE;
    // Brings the next decision forward, to 0.4 s at a reaction time of 0.8 s, but never puts off
    // one that is due sooner.
    b->decide_in = std::min(b->decide_in, 0.5 * b->character.reaction_s);
  }
}

void Bots::Crew::on_looted(const LootEntity& entity, Ship* ship) {
  Brain* b = brain(ship);
  if (b && entity.kind == LootKind::CRATE) ++b->crates_taken;
}

void Bots::Crew::on_eliminated(const Elimination& elimination) {
  // The rests are independent, and one kill may start several. The licence is the one under which
  // the killer holds his target now.
  if (Brain* b = brain(elimination.killer)) {
    const Calendar& calendar = guild.calendar();
    const Tuning::Hunt& tuning = guild.tuning.hunt;
    const double share = storm_share(guild);
    if (b->licence.skirmish) b->skirmish_rest_until = guild.now + calendar.skirmish_rest_s;
    if (b->licence.duel) b->duel_rest_until = guild.now + tuning.duel_rest_s;
    if (share >= calendar.duels[0] && share < calendar.late_from) b->rest_until = guild.now + tuning.endgame_rest_s;
  }
  if (Brain* b = brain(&elimination.victim)) {
    // Before the reset, which destroys the brain that this needs. Pointers to it end here.
    _captain.leave(*b);
    _brains[static_cast<std::size_t>(elimination.victim.id())].reset();
  }
}

// --- outside --------------------------------------------------------------------------------------------

Bots::Bots(Sim& sim, Combat& combat, Loot& loot, const World& world, const Storm& storm, MatchEvents& events,
           engine::Random rng)
    : _crew(std::make_unique<Crew>(sim, combat, loot, world, storm, events, rng)) {}
// Defined where Crew is complete, as the unique_ptr needs that to delete it.
Bots::~Bots() = default;

void Bots::tick(double dt) { _crew->tick(dt); }
// Null for a ship that no bot has taken over yet, and after its elimination.
const Brain* Bots::brain(const Ship& ship) const { return _crew->brain(&ship); }
const Counts& Bots::counts() const { return _crew->guild.counts; }
// Changes act on the running match, but characters already drawn keep their values.
Tuning& Bots::tuning() { return _crew->guild.tuning; }

}  // namespace kav
