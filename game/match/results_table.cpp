#include "game/match/results_table.h"

#include <algorithm>

#include "game/match/match.h"

namespace kav {

std::vector<ResultsRow> results_table(const Match& match) {
  std::vector<ResultsRow> rows;
  const Referee& referee = match.sim.referee;
  if (!referee.match_over()) return rows;
  for (const Ship& ship : match.sim.ships()) {
    const ShipStats& stats = referee.stats(ship);
    rows.push_back({.id = ship.id(),
                    .name = ship.state.name,
                    .place = ship.state.place,
                    .kills = ship.state.eliminations,
                    .items = ship.state.items_collected,
                    .best_level = stats.best_level,
                    .alive_s = stats.elim_time < 0.0 ? match.sim.match_time() : stats.elim_time});
  }
  std::ranges::stable_sort(rows, {}, &ResultsRow::place);
  return rows;
}

}  // namespace kav
