// What the listeners of a match are told, a line for each event: to compare a replica with the match it shows.
#pragma once

#include "game/match/match.h"

namespace kav {

class Chronicle : public engine::Listener {
 public:
  // Of what happens to all, and to this ship.
  Chronicle(Match& match, int ship) : _ship(ship) {
    MatchEvents& e = match.events;
    tell_ships(e);
    tell_guns(e);
    tell_harpoons(e);
    tell_battles(e);
    e.entity_looted.connect(*this, [this](const LootEntity& entity, const Ship* taker) {
      if (entity.kind == LootKind::CACHE) note("cache {}", entity.id);
      if (entity.kind != LootKind::CACHE && is_his(taker)) note("took {}", entity.id);
    });
  }

  // In the order of the alphabet: others are shown a little later than the own ship.
  std::vector<std::string> lines() const {
    std::vector<std::string> sorted = _lines;
    std::ranges::sort(sorted);
    return sorted;
  }

 private:
  void tell_ships(MatchEvents& e) {
    e.eliminated.connect(*this, [this](const Elimination& news) {
      note("{} {} by {}, place {}", word(news.how), news.victim.id(), id(news.killer), news.place);
    });
    e.collided.connect(*this, [this](const Impact& news) {
      if (is_his(&news.ship)) note("strikes {}", id(news.other));
    });
    e.match_won.connect(*this, [this](const Ship& ship) { note("{} won", ship.id()); });
    e.leveled_up.connect(*this, [this](const Ship& ship, int level) {
      if (is_his(&ship)) note("level {}", level);
    });
    e.upgraded.connect(*this, [this](const Upgrade& news) {
      if (is_his(&news.ship)) note("{} {} {}", to_text(news.change.slot), word(news.item.type), news.change.new_level);
    });
    e.looted.connect(*this, [this](const Looted& news) {
      if (is_his(&news.ship)) note("load of {} from {}", news.items.size(), word(news.source));
    });
    e.shield_broke.connect(*this, [this](const Ship& ship) {
      if (is_his(&ship)) note("shield broke");
    });
    e.supply_used.connect(*this, [this](const Ship& ship, const SupplyUseResult& use) {
      if (is_his(&ship)) note("{} {}", word(use.kind), index_of(use.phase));
    });
  }
  void tell_guns(MatchEvents& e) {
    e.projectile_spawned.connect(*this, [this](const Shot& shot) {
      if (is_his(&shot.ship)) note("{} fires {}", to_text(shot.slot), shot.projectile.id);
    });
    e.fired.connect(*this, [this](const Broadside& news) {
      if (is_his(&news.ship)) note("{} shots to {}", news.shots, word(news.side));
    });
    e.ship_hit.connect(*this, [this](const Hit& hit) {
      if (is_his(&hit.target) || is_his(hit.attacker)) {
        note("{} hits {} with {}", id(hit.attacker), hit.target.id(), hit.projectile);
      }
    });
  }
  void tell_harpoons(MatchEvents& e) {
    e.harpooned.connect(*this, [this](const Harpooned& news) {
      if (is_his(&news.victim) || is_his(&news.attacker)) {
        note("{} holds {} with {}", news.attacker.id(), news.victim.id(), news.line.launcher);
      }
    });
    e.harpoon_missed.connect(*this, [this](const Ship& ship) {
      if (is_his(&ship)) note("harpoon missed");
    });
    e.reel_stalled.connect(*this, [this](const ReelStall& news) {
      if (is_his(&news.victim) || is_his(&news.attacker))
        note("{} can't reel in {}", news.attacker.id(), news.victim.id());
    });
    e.line_cut.connect(*this, [this](const LineCut& news) {
      if (is_his(&news.victim) || is_his(&news.attacker)) note("{} cuts {}", news.victim.id(), news.attacker.id());
    });
  }
  void tell_battles(MatchEvents& e) {
    e.boarding_started.connect(*this, [this](const Ship& attacker, const Ship& defender) {
      if (is_his(&attacker) || is_his(&defender)) note("{} boards {}", attacker.id(), defender.id());
    });
    e.battle_started.connect(*this, [this](const Battle& battle) {
      if (!is_his(battle.attacker) && !is_his(battle.defender)) return;
      note("{} fighters against {}", battle.deck.attackers.size(), battle.deck.defenders.size());
    });
    e.battle_round.connect(*this, [this](const Battle& battle) {
      if (!is_his(battle.attacker) && !is_his(battle.defender)) return;
      const auto fallen = std::ranges::count(battle.last_round, true, &BattleHit::killed);
      note("round {}: {} strikes, {} fall", battle.deck.round, battle.last_round.size(), fallen);
    });
    e.battle_finished.connect(*this, [this](const Ship& winner, const Ship& loser) {
      if (is_his(&winner) || is_his(&loser)) note("{} beats {}", winner.id(), loser.id());
    });
  }

  static int id(const Ship* ship) { return ship ? ship->id() : -1; }
  bool is_his(const Ship* ship) const { return ship && ship->id() == _ship; }
  template <class... Args>
  void note(fmt::format_string<Args...> format, Args&&... args) {
    _lines.push_back(fmt::format(format, std::forward<Args>(args)...));
  }

  const int _ship;
  std::vector<std::string> _lines;
};

}  // namespace kav
