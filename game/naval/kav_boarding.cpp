#include "game/naval/kav_boarding.h"

#include "game/naval/kav_sim.h"

namespace kav {
namespace {

constexpr double ALONGSIDE_S = 0.75 * BATTLE_INTRO_S;  // when the defender lies alongside
constexpr double FIRST_ROUND_SHARE = 0.4;              // of a round, from the end of the intro to the first blows
constexpr double RAIL_GAP_M = 1.8;                     // between the two hulls

// The defender covers the same share of its way in every step, and arrives at ALONGSIDE_S.
void step_alongside(Battle& battle, double dt) {
  Ship& defender = *battle.defender;
  const double share = dt / std::max(ALONGSIDE_S - battle.t + dt, dt);
  defender.shift((battle.goal_pos - defender.pos2()) * static_cast<float>(share));
  defender.set_yaw(defender.yaw() + engine::wrap_angle(battle.goal_yaw - defender.yaw()) * share);
}

}  // namespace

// The defender ends on the side where it lies, parallel to the attacker, its bow where it needs to turn less.
void plan_alongside(Battle& battle) {
  const Ship &attacker = *battle.attacker, &defender = *battle.defender;
  const engine::Vec2 port = attacker.port_beam();
  const double distance = attacker.radius() + defender.radius() + RAIL_GAP_M;
  const bool to_port = glm::dot(defender.pos2() - attacker.pos2(), port) >= 0.0f;
  const bool same_way = glm::dot(defender.heading(), attacker.heading()) >= 0.0f;
  battle.goal_pos = attacker.pos2() + port * static_cast<float>(to_port ? distance : -distance);
  battle.goal_yaw = attacker.yaw() + (same_way ? 0.0 : engine::PI);
}

Boarding::Boarding(Sim& sim, MatchEvents& events, engine::Random rng) : _sim(sim), _events(events), _rng(rng) {
  _battles.reserve(sim.ships().size() / 2);
  events.eliminated.connect<&Boarding::on_eliminated>(*this);
}

const Battle* Boarding::find(const Ship& ship) const {
  for (const Battle& battle : _battles) {
    if (battle.attacker == &ship || battle.defender == &ship) return &battle;
  }
  return nullptr;
}

// --- beginning ------------------------------------------------------------------------------------------

void Boarding::start(Ship& attacker, Ship& defender) {
  const auto ready = [&](const Ship& ship) { return ship.afloat() && !is_active(ship); };
  if (&attacker == &defender || !ready(attacker) || !ready(defender)) return;

  for (Ship* ship : {&attacker, &defender}) {
    ship->locked = true;
    ship->speed = 0.0;
    _sim.cancel_supply(*ship);
    Rules::mark_combat(ship->state);
  }
  Battle& battle = _battles.emplace_back();
  battle.deck = Rules::deck_battle_new(attacker.state, defender.state);
  battle.attacker = &attacker;
  battle.defender = &defender;
  battle.timed = takes_time(attacker, defender);
  if (battle.timed) plan_alongside(battle);
  _events.battle_started.emit(battle);
}

// A battle that no captain is near enough to see is decided at once. The sim follows its focus in every
// match, shown or not, so the answer is the same in both.
bool Boarding::takes_time(const Ship& attacker, const Ship& defender) const {
  const double near = LOD.boarding_present_r;
  if (_sim.role() != Role::SERVER) return _sim.seats.is_watched((attacker.pos2() + defender.pos2()) / 2.0f, near);
  return _sim.seats.is_watched(attacker.pos2(), near) || _sim.seats.is_watched(defender.pos2(), near);
}

// --- fighting ---------------------------------------------------------------------------------------------

void Boarding::tick(double dt) {
  // Ships are lost at the end of a step, so nothing ends a battle behind this loop's back. Listeners may start
  // new ones.
  for (std::size_t i = 0; i < _battles.size();) {
    if (advance(_battles[i], dt)) {
      ++i;
    } else {
      end(i);
    }
  }
}

// One step of a battle; false when it is over.
bool Boarding::advance(Battle& battle, double dt) {
  if (!battle.deck.finished && !(battle.attacker->afloat() && battle.defender->afloat())) {
    break_off(battle);
    return false;
  }
  if (!battle.timed) {
    while (!battle.deck.done) Rules::deck_battle_round(battle.deck, _rng);
    finish(battle);
    return false;
  }
  battle.t += dt;
  switch (battle.phase) {
    case Battle::Phase::INTRO:
      step_alongside(battle, dt);
      _sim.keep_off_islands(*battle.defender);
      if (battle.t >= BATTLE_INTRO_S) {
        battle.phase = Battle::Phase::FIGHT;
        battle.t = 0.0;
        battle.round_t = (1.0 - FIRST_ROUND_SHARE) * DECK.round_s;
      }
      return true;
    case Battle::Phase::FIGHT:
      fight(battle, dt);
      return true;
    case Battle::Phase::OUTRO:
      return battle.t < BATTLE_OUTRO_S;
  }
  return false;
}

void Boarding::fight(Battle& battle, double dt) {
  if (!battle.deck.done) {  // else it was decided before the first blow
    battle.round_t += dt;
    if (battle.round_t < DECK.round_s) return;
    battle.round_t -= DECK.round_s;
    battle.last_round = Rules::deck_battle_round(battle.deck, _rng);
    _events.battle_round.emit(battle);
  }
  if (battle.deck.done) finish(battle);
}

// --- ending -------------------------------------------------------------------------------------------------

void Boarding::finish(Battle& battle) {
  Rules::deck_battle_finish(battle.deck);
  const bool attacker_won = battle.deck.winner == BattleSide::ATTACKER;
  battle.winner = attacker_won ? battle.attacker : battle.defender;
  battle.loser = attacker_won ? battle.defender : battle.attacker;
  battle.phase = Battle::Phase::OUTRO;
  battle.t = 0.0;

  const ItemList prize = Rules::all_items(battle.loser->state);
  if (_sim.referee.eliminate(*battle.loser, battle.winner, Cause::BOARDED)) {
    _sim.give_items(*battle.winner, prize, Source::BOARDING);
  }
  _events.battle_finished.emit(*battle.winner, *battle.loser);
}

void Boarding::break_off(Battle& battle) {
  battle.deck.winner = BattleSide::NONE;
  battle.deck.done = true;
  Rules::deck_battle_finish(battle.deck);
}

void Boarding::abort(const Ship& ship) {
  const Battle* found = find(ship);
  if (!found || found->loser == &ship) return;  // the loser's end leaves the winner its outro
  const std::size_t index = static_cast<std::size_t>(found - _battles.data());
  if (!found->deck.finished && _sim.role() != Role::REPLICA) break_off(_battles[index]);
  end(index);
}

void Boarding::end(std::size_t index) {
  const Battle& battle = _battles[index];
  // The loser is held until the sim has settled its fate; release_idle() frees one that was spared.
  for (Ship* ship : {battle.attacker, battle.defender}) {
    if (ship->afloat() && ship != battle.loser) ship->locked = false;
  }
  _battles.erase(_battles.begin() + static_cast<std::ptrdiff_t>(index));
}

void Boarding::release_idle() {
  for (Ship* ship : _sim.alive_ships()) {
    if (ship->locked && !is_active(*ship)) ship->locked = false;
  }
}

}  // namespace kav
