#include "game/naval/referee.h"

#include "game/naval/kav_sim.h"

namespace kav {
namespace {

constexpr double REVIVED_CAPTAIN = 0.5;  // share of his strength after a boarding that a guard refused

// Whether the lesson sea holds its hand over a ship that would be lost.
bool is_spared(Ship& victim, Cause how) {
  const Guard& guard = victim.guard;
  const bool boarded = how == Cause::BOARDED;
  if (guard.floor < 0.0 || (boarded && guard.allows_boarding)) return false;
  victim.hold_floor();
  Fighter& captain = victim.state.captain;
  if (boarded && captain.hp <= 0.0) captain.hp = DECK.captain_hp * REVIVED_CAPTAIN;
  return true;
}

}  // namespace

Referee::Referee(Sim& sim, MatchEvents& events)
    : _sim(sim), _events(events), _stats(sim.ships().size()), _hull_before(sim.ships().size()) {
  _queue.reserve(sim.ships().size());
  events.leveled_up.connect<&Referee::on_leveled_up>(*this);
}

const ShipStats& Referee::stats(const Ship& ship) const { return _stats[ship.id()]; }

void Referee::on_leveled_up(Ship& ship, int level) {
  ShipStats& stats = _stats[ship.id()];
  stats.level_times[static_cast<std::size_t>(level)] = _sim.match_time();
  stats.best_level = std::max(stats.best_level, level);
}

void Referee::begin_step() {
  for (const Ship* ship : _sim.alive_ships()) _hull_before[ship->id()] = ship->state.hull_hp;
}

bool Referee::eliminate(Ship& victim, Ship* killer, Cause how) {
  if (!victim.afloat() || _sim.is_lobby() || _sim.role() == Role::REPLICA || is_spared(victim, how)) return false;
  const auto queued = std::ranges::find(_queue, &victim, &Queued::victim);
  if (queued == _queue.end()) {
    _queue.push_back({&victim, killer, how, _hull_before[victim.id()]});
  } else if (how == Cause::BOARDED && queued->how != Cause::BOARDED) {
    queued->how = how;
    queued->killer = killer;
  }
  return true;
}

void Referee::end_step() {
  if (_queue.empty()) return;
  std::ranges::sort(_queue, [](const Queued& a, const Queued& b) {
    return a.hp != b.hp ? a.hp < b.hp : a.victim->id() < b.victim->id();
  });
  for (const Queued& entry : _queue) {
    if (!entry.victim->afloat()) continue;  // taken out of play meanwhile
    if (_sim.alive_ships().size() > 1) {
      if (entry.killer && entry.killer != entry.victim) ++entry.killer->state.eliminations;
      const int place = static_cast<int>(_sim.alive_ships().size());
      const Elimination loss{*entry.victim, entry.killer, entry.how, place};
      lose(loss);
      _events.eliminated.emit(loss);
    } else {  // somebody has to win
      entry.victim->state.hull_hp = std::max(entry.victim->state.hull_hp, 1.0);
    }
  }
  _queue.clear();
  name_winner();
  _sim.view.update();
}

void Referee::lose(const Elimination& loss) {
  const auto& [victim, killer, how, place] = loss;
  victim.state.alive = false;
  victim.state.place = place;
  _sim.set_in_play(victim, false);

  ShipStats& stats = _stats[victim.id()];
  stats.elim_time = _sim.match_time();
  stats.how = how;
  stats.killer_id = killer ? killer->id() : -1;
  stats.place = place;
  stats.shield_at_death = victim.state.shield;
  stats.shield_max_at_death = victim.state.shield_max;

  _sim.cancel_supply(victim);
}

void Referee::name_winner() {
  const bool decides = !_sim.is_lobby() && !_sim.mode_cfg().tutorial && _sim.ships().size() > 1;
  if (_winner || !decides || _sim.alive_ships().size() != 1) return;
  win(*_sim.alive_ships().front());
}

void Referee::win(Ship& ship) {
  _winner = &ship;
  ship.state.place = 1;
  _events.match_won.emit(ship);
}

void Referee::net_eliminate(const Elimination& loss, bool is_news) {
  if (!loss.victim.afloat()) return;
  lose(loss);
  if (is_news) _events.eliminated.emit(loss);
  _sim.view.update();
}

void Referee::net_won(Ship& ship) {
  if (!_winner) win(ship);
}

}  // namespace kav
