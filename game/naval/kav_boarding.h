// Deck battles: two ships side by side, locked until one crew has won.
#pragma once

#include <vector>

#include "engine/random.h"
#include "game/naval/kav_ship.h"
#include "game/rules/match_events.h"

namespace kav {

class Sim;

struct Battle {
  enum class Phase { INTRO, FIGHT, OUTRO };

  DeckBattle deck;
  Ship* attacker = nullptr;
  Ship* defender = nullptr;
  bool timed = false;  // played out over time; else decided in the step it starts
  Phase phase = Phase::INTRO;
  double t = 0.0, round_t = 0.0;  // seconds in the phase, and toward the next round
  BattleHits last_round;
  Ship* winner = nullptr;
  Ship* loser = nullptr;
  engine::Vec2 goal_pos{0.0f};  // the defender's place alongside
  double goal_yaw = 0.0;
  double quiet_s = 0.0;  // on a replica: since its server last told of it
};

inline constexpr double BATTLE_INTRO_S = 1.3, BATTLE_OUTRO_S = 2.8;

void plan_alongside(Battle& battle);  // works out its goal

class Boarding : public engine::Listener {
 public:
  Boarding(Sim& sim, MatchEvents& events, engine::Random rng);

  void start(Ship& attacker, Ship& defender);  // refused when either is busy or sunk
  void abort(const Ship& ship);                // ends its battle without a winner
  void tick(double dt);
  // After the step's eliminations: frees every ship that is afloat, locked and in no battle.
  void release_idle();

  // --- on a replica: what its server tells (kav_boarding_replica.cpp)
  void replica_tick(double dt);
  void net_start(const Battle& battle);
  void net_round(const Ship& attacker, const Ship& defender, int round, const BattleHits& hits);
  void net_finish(Ship& winner, Ship& loser);

  // A ship is in at most one battle, and in it until the winner's outro is over.
  bool is_active(const Ship& ship) const { return find(ship) != nullptr; }
  const Battle* battle_of(const Ship& ship) const { return find(ship); }
  const std::vector<Battle>& battles() const { return _battles; }  // oldest first

 private:
  const Battle* find(const Ship& ship) const;
  Battle* find(const Ship& a, const Ship& b);  // whichever attacks
  bool takes_time(const Ship& attacker, const Ship& defender) const;
  bool advance(Battle& battle, double dt);
  void fight(Battle& battle, double dt);
  void finish(Battle& battle);
  void break_off(Battle& battle);
  void end(std::size_t index);
  void end_battle_of(const Ship& ship);
  void on_eliminated(const Elimination& news) { abort(news.victim); }

  Sim& _sim;
  MatchEvents& _events;
  engine::Random _rng;
  std::vector<Battle> _battles;  // has room for all that can be at once: none moves when one begins
};

}  // namespace kav
