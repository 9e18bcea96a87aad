#include "game/server/match_tally.h"

#include "game/server/captain.h"

namespace kav {

MatchTally::MatchTally(Match& match) : _match(match), _notes(match.sim.ships().size()) {
  MatchEvents& events = match.events;
  events.eliminated.connect<&MatchTally::on_eliminated>(*this);
  events.ship_hit.connect<&MatchTally::on_hit>(*this);
  events.looted.connect<&MatchTally::on_looted>(*this);
  events.battle_started.connect<&MatchTally::on_battle>(*this);
  events.battle_finished.connect<&MatchTally::on_battle_won>(*this);
  events.harpooned.connect(*this, [this](const Harpooned& news) { ++of(news.attacker).deeds.harpoons; });
  events.line_cut.connect(*this, [this](const LineCut& news) {
    of(news.victim).deeds.lines_cut += !_match.combat.held(news.victim);  // the last one counts
  });
  events.leveled_up.connect(*this, [this](Ship& ship, int level) {
    if (level == MAX_LEVEL) of(ship).deeds.gold_s = static_cast<int>(_match.sim.match_time());
  });
}

void MatchTally::on_eliminated(const Elimination& news) {
  of(news.victim).lost_s = _match.sim.match_time();
  if (!news.killer) return;
  Notes& his = of(*news.killer);
  his.sunk.push_back(news.victim.id());
  his.deeds.cannon_kills += news.how == Cause::SUNK;
  his.deeds.ram_kills += news.how == Cause::WRECKED;
  his.deeds.giant_kills += news.victim.state.level > news.killer->state.level;
}

void MatchTally::on_hit(const Hit& hit) {
  ++of(hit.target).deeds.hits_taken;
  if (hit.attacker) ++of(*hit.attacker).deeds.hits;
}

void MatchTally::on_looted(const Looted& news) {
  Deeds& deeds = of(news.ship).deeds;
  deeds.chests += news.source == Source::CACHE || news.source == Source::CRATE;
  for (const ItemRecord& item : news.items) deeds.best_item = std::max<int>(deeds.best_item, item.level);
}

void MatchTally::on_battle(const Battle& battle) {
  of(*battle.attacker).boards = true;
  of(*battle.defender).boards = false;
}

void MatchTally::on_battle_won(Ship& winner, Ship& /*loser*/) {
  Notes& his = of(winner);
  ++(his.boards ? his.deeds.boardings : his.deeds.repelled);
}

MatchReport MatchTally::report(const std::string& id, Mode mode, const CaptainSeats& captains) const {
  const std::vector<Ship>& ships = _match.sim.ships();
  std::map<int, std::string> accounts;  // by ship
  for (const Seat& seat : captains) accounts[seat.ship] = seat.captain->passport.account;
  MatchReport report{.match = id, .mode = mode, .ships = static_cast<int>(ships.size())};
  for (const Seat& seat : captains) {
    const ShipState& ship = ships[seat.ship].state;
    const Notes& notes = _notes[static_cast<std::size_t>(seat.ship)];
    if (accounts[seat.ship].empty()) continue;
    const double afloat_s = notes.lost_s >= 0.0 ? notes.lost_s : _match.sim.match_time();
    MatchReport::Captain his{.account = accounts[seat.ship],
                             .place = ship.place > 0 ? ship.place : _match.sim.alive_count(),
                             .lost = notes.lost_s >= 0.0,
                             .afloat_s = static_cast<int>(afloat_s),
                             .crew_sailed = seat.crew_sailed(afloat_s),
                             .party = seat.captain->passport.party,
                             .deeds = notes.deeds};
    for (const int sunk : notes.sunk) {
      if (const auto captain = accounts.find(sunk); captain != accounts.end()) his.sunk.push_back(captain->second);
    }
    his.deeds.kills = ship.eliminations;
    his.deeds.items = ship.items_collected;
    his.deeds.absorbed = static_cast<int>(ship.supply_stats.absorbed);
    his.deeds.repaired = static_cast<int>(ship.supply_stats.hull_repaired);
    his.deeds.level = ship.level;
    report.captains.push_back(std::move(his));
  }
  return report;
}

}  // namespace kav
