#include "game/server/event_capture.h"

namespace kav {
namespace {

constexpr double LOBBY_HIT_R = 400.0;
constexpr int FEARED_LEVEL = 4;  // a ship that reaches it is news for everybody

int id_of(const Ship* ship) { return ship ? ship->id() : -1; }

}  // namespace

wire::BattleStarted battle_news(const Battle& battle) {
  return {.attacker = battle.attacker->id(),
          .defender = battle.defender->id(),
          .timed = battle.timed,
          .attackers = battle.deck.attackers,
          .defenders = battle.deck.defenders};
}

EventCapture::EventCapture(const Room& room) : _room(room) {
  MatchEvents& events = room.match->events;
  listen_to_guns(events);
  listen_to_harpoons(events);
  listen_to_battles(events);
  listen_to_ships(events);
  listen_to_loot(events);
  listen_to_supplies(events);
  events.phase_changed.connect(
      *this, [this](const Storm& storm) { note(wire::StormWay{storm.way()}, {.within = engine::INF}); });
}

void EventCapture::clear() {
  _entries.clear();
  _bytes.clear();
}

void EventCapture::note(const wire::Event& event, const Audience& audience) {
  std::array<std::uint8_t, wire::LONGEST_EVENT> paper;
  engine::ByteWriter out(paper);
  wire::write_event(out, event);
  _entries.push_back({audience, static_cast<std::uint32_t>(_room.step), _bytes.size(), out.size()});
  _bytes.insert(_bytes.end(), out.written().begin(), out.written().end());
}

// --- what is told, and to whom -----------------------------------------------------------------------------------

void EventCapture::listen_to_guns(MatchEvents& events) {
  events.projectile_spawned.connect(*this, [this](const Shot& shot) {
    const Projectile& p = shot.projectile;
    note(wire::Shot{shot.ship.id(), shot.slot, p.pos, p.vel, p.kind, p.level, p.id},
         {.pos = engine::flat(p.pos), .ship = shot.ship.id(), .matters_within = NEAR_R});
  });
  events.fired.connect(*this, [this](const Broadside& news) {
    note(wire::Broadside{news.ship.id(), news.side, news.shots},
         {.pos = news.ship.pos2(), .ship = news.ship.id(), .matters_within = Audience::NOBODY});
  });
  events.ship_hit.connect(*this, [this](const Hit& hit) {
    const int target = hit.target.id(), attacker = id_of(hit.attacker);
    note(wire::Hit{target, attacker, hit.damage, hit.shield, hit.hull, hit.pos, hit.projectile},
         {.pos = engine::flat(hit.pos), .ship = target, .other = attacker, .is_fight = true});
  });
  events.lobby_hit.connect(*this, [this](const Hit& hit) {
    const int target = hit.target.id(), attacker = id_of(hit.attacker);
    note(wire::LobbyHit{target, attacker, engine::flat(hit.pos) - hit.target.pos2()},
         {.pos = hit.target.pos2(), .within = LOBBY_HIT_R, .ship = target, .other = attacker});
  });
  events.shield_broke.connect(
      *this, [this](const Ship& ship) { note(wire::ShieldBroke{ship.id()}, {.pos = ship.pos2(), .ship = ship.id()}); });
}

void EventCapture::listen_to_harpoons(MatchEvents& events) {
  events.harpooned.connect(*this, [this](const Harpooned& news) {
    const int victim = news.victim.id(), attacker = news.attacker.id();
    const HarpoonLine& line = news.line;
    note(wire::Harpooned{victim, attacker, line.level, line.launcher, line.length, line.hit_local},
         {.pos = news.victim.pos2(), .ship = victim, .other = attacker, .is_fight = true});
  });
  events.line_cut.connect(*this, [this](const LineCut& news) {
    const int victim = news.victim.id(), attacker = news.attacker.id();
    note(wire::LineCut{victim, attacker}, {.pos = news.victim.pos2(), .ship = victim, .other = attacker});
  });
  events.harpoon_missed.connect(*this, [this](const Ship& ship) {
    note(wire::HarpoonMissed{ship.id()}, {.pos = ship.pos2(), .ship = ship.id()});
  });
  events.reel_stalled.connect(*this, [this](const ReelStall& news) {
    const int victim = news.victim.id(), attacker = news.attacker.id();
    note(wire::ReelStall{attacker, victim, news.seconds},
         {.pos = news.victim.pos2(), .ship = victim, .other = attacker});
  });
}

void EventCapture::listen_to_battles(MatchEvents& events) {
  events.boarding_started.connect(*this, [this](const Ship& attacker, const Ship& defender) {
    note(wire::BoardingStarted{attacker.id(), defender.id()},
         {.pos = defender.pos2(), .ship = attacker.id(), .other = defender.id()});
  });
  events.battle_started.connect(*this, [this](const Battle& battle) {
    const wire::BattleStarted news = battle_news(battle);
    note(news, {.pos = battle.defender->pos2(), .ship = news.attacker, .other = news.defender});
  });
  events.battle_round.connect(*this, [this](const Battle& battle) {
    const int attacker = battle.attacker->id(), defender = battle.defender->id();
    note(wire::BattleRound{attacker, defender, battle.deck.round, battle.last_round},
         {.pos = battle.defender->pos2(), .ship = attacker, .other = defender});
  });
  events.battle_finished.connect(*this, [this](const Ship& winner, const Ship& loser) {
    note(wire::BattleFinished{winner.id(), loser.id()}, {.within = engine::INF});
  });
}

void EventCapture::listen_to_ships(MatchEvents& events) {
  events.eliminated.connect(*this, [this](const Elimination& news) {
    note(wire::Elimination{news.victim.id(), id_of(news.killer), news.how, news.place}, {.within = engine::INF});
  });
  events.match_won.connect(*this,
                           [this](const Ship& ship) { note(wire::MatchWon{ship.id()}, {.within = engine::INF}); });
  events.leveled_up.connect(*this, [this](const Ship& ship, int level) {
    note(wire::LeveledUp{ship.id(), level},
         {.pos = ship.pos2(), .within = level >= FEARED_LEVEL ? engine::INF : EVENT_R, .ship = ship.id()});
  });
  events.upgraded.connect(*this, [this](const Upgrade& news) {
    note(wire::Upgrade{news.ship.id(), news.item, news.change},
         {.pos = news.ship.pos2(), .within = NEAR_R, .ship = news.ship.id()});
  });
  events.collided.connect(*this, [this](const Impact& news) {
    const engine::Vec2 pos = engine::flat(news.pos);
    note(wire::Impact{news.ship.id(), id_of(news.other), news.speed, news.damage, pos},
         {.pos = pos, .within = NEAR_R, .ship = news.ship.id(), .matters_within = Audience::NOBODY});
  });
  events.crew_lost.connect(*this, [this](const Ship& ship, int left) {
    note(wire::CrewLost{ship.id(), left}, {.within = Audience::NOBODY, .ship = ship.id()});
  });
}

void EventCapture::listen_to_loot(MatchEvents& events) {
  events.looted.connect(*this, [this](const Looted& news) {
    auto& looted = std::get<wire::Looted>(_looted);
    looted.ship = news.ship.id();
    looted.source = news.source;
    looted.results.assign(news.results.begin(), news.results.end());
    note(_looted, {.within = Audience::NOBODY, .ship = looted.ship});
  });
  events.entity_looted.connect(*this, [this](const LootEntity& entity, const Ship* ship) {
    if (entity.kind == LootKind::CACHE) {
      note(wire::CacheLooted{entity.id}, {.pos = entity.pos2()});  // others hear of it when they come near
    } else {
      note(wire::EntityLooted{entity.id, id_of(ship)}, {.loot = entity.id});
    }
  });
  events.supply_full.connect(*this, [this](const LootEntity& entity, const Ship& ship) {
    note(wire::SupplyFull{ship.id(), supply_of(entity.items[0].type)}, {.within = Audience::NOBODY, .ship = ship.id()});
  });
}

void EventCapture::listen_to_supplies(MatchEvents& events) {
  events.supply_used.connect(*this, [this](const Ship& ship, const SupplyUseResult& use) {
    note(wire::SupplyUsed{ship.id(), use}, {.within = Audience::NOBODY, .ship = ship.id()});
    const SupplyUseResult seen{.kind = use.kind, .phase = use.phase};
    note(wire::SupplyUsed{ship.id(), seen}, {.pos = ship.pos2(), .within = NEAR_R, .except = ship.id()});
  });
  events.supply_refused.connect(*this, [this](const SupplyRefusal& news) {
    note(wire::SupplyRefused{news.ship.id(), news.kind, news.why, news.action},
         {.within = Audience::NOBODY, .ship = news.ship.id()});
  });
}

}  // namespace kav
