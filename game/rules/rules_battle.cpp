// Deck battles, and how strong a ship is.

#include "game/rules/kav_rules.h"

namespace kav::Rules {
namespace {

bool is_living(const BattleFighter& f) { return f.hp > 0.0; }

double attack_of(Weapon weapon) { return DECK.attack[weapon]; }
double armor_share(int armor) { return 1.0 - ARMOR_CUT[clamp_style(armor)]; }

// --- battle -----------------------------------------------------------------------------------------

BattleFighters muster(const ShipState& s) {
  BattleFighters fighters{{CAPTAIN, s.captain.hp, DECK.captain_hp, s.captain.weapon, s.captain_armor}};
  for (int i = 0; i < std::ssize(s.crew); ++i) {
    const Fighter& mate = s.crew[i];
    if (mate.hp > 0.0) fighters.push_back({i, mate.hp, DECK.crew_hp, mate.weapon, s.crew_armor});
  }
  return fighters;
}

// The storm takes its toll of the people aboard while they fight.
void take_stock(BattleFighters& fighters, const ShipState& s) {
  for (BattleFighter& f : fighters) f.hp = fighter(s, f.who).hp;
}

void decide(DeckBattle& battle, BattleSide winner, DeckBattle::Reason reason) {
  battle.done = true;
  battle.winner = winner;
  battle.reason = reason;
}

// Decides the battle when a side has nobody left. When neither has, the attacker wins.
void decide_if_fallen(DeckBattle& battle, DeckBattle::Reason reason) {
  const bool attackers = std::ranges::any_of(battle.attackers, is_living);
  const bool defenders = std::ranges::any_of(battle.defenders, is_living);
  if (attackers && defenders) return;
  decide(battle, defenders ? BattleSide::DEFENDER : BattleSide::ATTACKER, reason);
}

double health_share(const BattleFighters& fighters) {
  double hp = 0.0, hp_max = 0.0;
  for (const BattleFighter& f : fighters) {
    hp += f.hp;
    hp_max += f.hp_max;
  }
  return hp / hp_max;
}

// Each living fighter strikes at one foe: the draws are the foe, the hit and, on a hit, its spread.
void roll_strikes(BattleSide side, const BattleFighters& own, const BattleFighters& foes, engine::Random& rng,
                  BattleHits& hits) {
  engine::FixedList<int, BattleFighters::room()> targets;
  for (int i = 0; i < std::ssize(foes); ++i) {
    if (is_living(foes[i])) targets.push_back(i);
  }
  if (targets.empty()) return;
  for (int i = 0; i < std::ssize(own); ++i) {
    if (!is_living(own[i])) continue;
    BattleHit hit{.side = side, .from = i, .to = targets[rng.whole(0, static_cast<int>(targets.size()) - 1)]};
    hit.hit = rng.chance(DECK.hit_chance);
    if (hit.hit) {
      const double spread = 1.0 + rng.real(-DECK.variance, DECK.variance);
      hit.dmg = attack_of(own[i].weapon) * spread * armor_share(foes[hit.to].armor);
    }
    hits.push_back(hit);
  }
}

void strike(DeckBattle& battle, BattleHit& hit) {
  const bool at_defender = hit.side == BattleSide::ATTACKER;
  BattleFighter& target = (at_defender ? battle.defenders : battle.attackers)[hit.to];
  const bool was_living = is_living(target);
  target.hp = std::max(0.0, target.hp - hit.dmg);
  hit.killed = was_living && !is_living(target);
  fighter(at_defender ? *battle.defender : *battle.attacker, target.who).hp = target.hp;
}

void leave_battle(ShipState& s, BattleFighters& fighters, bool lost) {
  if (!lost) s.captain.hp = std::max(s.captain.hp, DECK.winner_captain_min_hp);
  take_stock(fighters, s);
  s.in_battle = false;
  remove_dead_crew(s);
  mark_combat(s);
}

}  // namespace

DeckBattle deck_battle_new(ShipState& attacker, ShipState& defender) {
  DeckBattle battle{
      .attacker = &attacker, .defender = &defender, .attackers = muster(attacker), .defenders = muster(defender)};
  attacker.in_battle = defender.in_battle = true;
  deck_battle_open(battle);
  return battle;
}

void deck_battle_open(DeckBattle& battle) {
  const bool attacker_crew = battle.attackers.size() > 1, defender_crew = battle.defenders.size() > 1;
  if (attacker_crew != defender_crew) {
    decide(battle, attacker_crew ? BattleSide::ATTACKER : BattleSide::DEFENDER, DeckBattle::Reason::CREWLESS);
  } else {
    decide_if_fallen(battle, DeckBattle::Reason::NO_FIGHTERS);
  }
}

BattleHits deck_battle_round(DeckBattle& battle, engine::Random& rng) {
  BattleHits hits;
  if (battle.done) return hits;
  ++battle.round;
  take_stock(battle.attackers, *battle.attacker);
  take_stock(battle.defenders, *battle.defender);
  // All strikes are drawn before any lands, so that both sides strike at once.
  roll_strikes(BattleSide::ATTACKER, battle.attackers, battle.defenders, rng, hits);
  roll_strikes(BattleSide::DEFENDER, battle.defenders, battle.attackers, rng, hits);
  for (BattleHit& hit : hits) strike(battle, hit);

  decide_if_fallen(battle, DeckBattle::Reason::FIGHT);
  if (!battle.done && battle.round >= DECK.max_rounds) {
    const bool attacker_ahead = health_share(battle.attackers) >= health_share(battle.defenders);
    decide(battle, attacker_ahead ? BattleSide::ATTACKER : BattleSide::DEFENDER, DeckBattle::Reason::FIGHT);
  }
  return hits;
}

void deck_battle_finish(DeckBattle& battle) {
  if (battle.finished) return;
  battle.finished = true;
  leave_battle(*battle.attacker, battle.attackers, battle.winner == BattleSide::DEFENDER);
  leave_battle(*battle.defender, battle.defenders, battle.winner == BattleSide::ATTACKER);
}

BattleSide deck_battle_resolve(ShipState& attacker, ShipState& defender, engine::Random& rng) {
  DeckBattle battle = deck_battle_new(attacker, defender);
  while (!battle.done) deck_battle_round(battle, rng);
  deck_battle_finish(battle);
  return battle.winner;
}

// --- strength ---------------------------------------------------------------------------------------

double deck_attack(const ShipState& s) {
  double attack = 0.0;
  for (int who = CAPTAIN; who < std::ssize(s.crew); ++who) {
    const Fighter& f = fighter(s, who);
    if (f.hp > 0.0) attack += attack_of(f.weapon);
  }
  return attack;
}

double naval_power(const ShipState& s) {
  const auto salvo = [](std::span<const WeaponSlot> cannons) {
    double damage = 0.0;
    for (const WeaponSlot& cannon : cannons) damage += cannon_damage(cannon.level);
    return damage;
  };
  const double rate = std::max(salvo(s.cannons_port), salvo(s.cannons_starboard)) / CANNON.reload;
  const double toughness = (s.hull_hp + s.shield) / (1.0 - PLATING_CUT[clamp_style(s.plating)]);
  return std::sqrt(rate * toughness);
}

double deck_power(const ShipState& s) {
  double toughness = s.captain.hp / armor_share(s.captain_armor);
  for (const Fighter& mate : s.crew) toughness += mate.hp / armor_share(s.crew_armor);
  return std::sqrt(deck_attack(s) * DECK_HIT_FACTOR * toughness);
}

double power(const ShipState& s) { return naval_power(s) + deck_power(s); }

int threat(const ShipState& me, const ShipState& other) {
  constexpr double NO_POWER = 0.001;
  const double mine = power(me), theirs = power(other);
  if (mine <= NO_POWER || theirs > mine * THREAT.high) return 2;
  return theirs < mine * THREAT.low ? 0 : 1;
}

double spot_range(int spyglass_level) { return at_level(SPOT.range, spyglass_level); }

}  // namespace kav::Rules
