#include "game/core/match_log.h"

#include "engine/log.h"

namespace kav {

MatchLog::MatchLog(Match& match) : _match(match) {
  match.sim.eliminated.connect<&MatchLog::on_eliminated>(*this);
  match.sim.match_won.connect<&MatchLog::on_won>(*this);
  match.sim.leveled_up.connect<&MatchLog::on_leveled_up>(*this);
}

std::string MatchLog::standing(Match& match) {
  const Ship& focus = *match.sim.view.focus_ship();
  std::string text = fmt::format("alive {} | ", match.sim.alive_count());
  if (match.storm.is_started()) {
    text += fmt::format("storm p{} r {:.0f} | ", match.storm.phase() + 1, match.storm.safe_radius());
  }
  return text + fmt::format("focus {} L{} hull {:.0f}{}", focus.state.name, focus.state.level, focus.state.hull_hp,
                            focus.afloat() ? "" : " (sunk)");
}

void MatchLog::on_eliminated(const Sim::Elimination& news) {
  if (&news.victim != _match.sim.player()) return;
  engine::log("[kav] player eliminated: {} by {}, place {} of {} at t {:.0f} s", word(news.how),
              news.killer ? news.killer->state.name : "-", news.place, _match.sim.ships().size(),
              _match.sim.match_time());
}

void MatchLog::on_won(Ship& winner) {
  const double t = _match.sim.match_time();
  engine::log("[kav] match won by {} at t {:.1f} s ({:.1f} min), steps {}", winner.state.name, t, t / 60.0,
              _match.steps_run);
}

void MatchLog::on_leveled_up(Ship& ship, int level) {
  if (&ship != _match.sim.player()) return;
  engine::log("[kav] player reached level {} at t {:.0f} s", level, _match.sim.match_time());
}

std::string results_table(Match& match) {
  std::vector<const Ship*> order;
  for (const Ship& ship : match.sim.ships()) order.push_back(&ship);
  // Ships still afloat have no place yet; in a decided match that is nobody.
  std::stable_sort(order.begin(), order.end(),
                   [](const Ship* a, const Ship* b) { return a->state.place < b->state.place; });

  std::string table = fmt::format("{:>5}  {:<24} {:>5} {:>5}  {}\n", "place", "captain", "level", "elims", "lost");
  for (const Ship* ship : order) {
    const ShipStats& stats = match.sim.stats(*ship);
    std::string lost = "-";
    if (stats.elim_time >= 0.0) {
      const int seconds = static_cast<int>(stats.elim_time);
      const Ship* killer = match.sim.ship_by_id(stats.killer_id);
      lost = fmt::format("{} at {}:{:02}{}", word(stats.how), seconds / 60, seconds % 60,
                         killer ? " by " + killer->state.name : "");
    }
    table += fmt::format("{:>5}  {:<24} {:>5} {:>5}  {}\n", ship->state.place, ship->state.name, ship->state.level,
                         ship->state.eliminations, lost);
  }
  return table;
}

}  // namespace kav
