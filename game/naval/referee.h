// Who is out, in which place, and who has won.
//
// Eliminations are queued while a step runs and settled at its end: all modules of a step see the same ships afloat.
#pragma once

#include <vector>

#include "engine/signal.h"
#include "game/rules/match_events.h"

namespace kav {

class Sim;

// What became of a ship.
struct ShipStats {
  double elim_time = -1.0;  // match seconds; −1: afloat
  Cause how = Cause::SUNK;
  int killer_id = -1;
  int place = 0;
  int best_level = 1;
  ByLevel<double> level_times{};  // match seconds at which each level was first reached; 0: never
  double shield_at_death = -1.0, shield_max_at_death = 0.0;
};

class Referee : public engine::Listener {
 public:
  Referee(Sim& sim, MatchEvents& events);

  bool eliminate(Ship& victim, Ship* killer, Cause how);  // false: the ship is spared
  void begin_step();
  void end_step();

  // On a replica its server decides, and counts what each ship has sunk. A word that comes twice changes nothing.
  // What is no news changes only how the match stands.
  void net_eliminate(const Elimination& loss, bool is_news);
  void net_won(Ship& ship);

  bool match_over() const { return _winner != nullptr; }
  Ship* winner() const { return _winner; }
  const ShipStats& stats(const Ship& ship) const;

 private:
  struct Queued {
    Ship* victim;
    Ship* killer;
    Cause how;
    double hp;  // before the step
  };

  void on_leveled_up(Ship& ship, int level);
  void lose(const Elimination& loss);
  void name_winner();
  void win(Ship& ship);

  Sim& _sim;
  MatchEvents& _events;
  std::vector<Queued> _queue;
  std::vector<ShipStats> _stats;     // by ship id
  std::vector<double> _hull_before;  // by ship id, at the start of the step
  Ship* _winner = nullptr;
};

}  // namespace kav
