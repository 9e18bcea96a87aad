// What happens in a match, as the wire tells it: the facts of game/rules/match_events.h with ships and loot by number.
//
// An event's type on the wire is its place in the list at the end of this file, from 1. What follows from a fact, such
// as the text that a player reads about it, doesn't travel.
#pragma once

#include <variant>
#include <vector>

#include "engine/bytes.h"
#include "game/loot/loot_store.h"
#include "game/naval/projectiles.h"
#include "game/rules/kav_rules.h"
#include "game/world/kav_storm.h"

namespace kav::wire {

// −1 stands for no ship, here and below.
struct Shot {
  int ship = -1;
  SlotKey slot;  // a cannon's or a launcher's
  engine::Vec3 pos{0.0f}, vel{0.0f};
  ProjectileKind kind = ProjectileKind::BALL;
  int level = 1;
  int projectile = 0;  // its number
};
struct Broadside {
  int ship = -1;
  Side side = Side::PORT;
  int shots = 1;
};
struct Hit {
  int target = -1, attacker = -1;
  double damage = 0.0, shield = 0.0, hull = 0.0;
  engine::Vec3 pos{0.0f};
  int projectile = 0;
};
struct ShieldBroke {
  int ship = -1;
};
struct SupplyUsed {
  int ship = -1;
  SupplyUseResult use;  // only the ship's own captain learns the numbers
};
struct SupplyRefused {
  int ship = -1;
  std::optional<Supply> kind;
  Refusal why = Refusal::NONE;
  SupplyAction action = SupplyAction::SHIELD;
};
struct Harpooned {
  int victim = -1, attacker = -1;
  int level = 1, launcher = 0;
  double length = 0.0;
  engine::Vec3 hit_local{0.0f};  // in the victim's frame
};
struct LineCut {
  int victim = -1, attacker = -1;
};
struct HarpoonMissed {
  int ship = -1;
};
struct ReelStall {
  int attacker = -1, victim = -1;
  double seconds = 0.0;
};
struct BoardingStarted {
  int attacker = -1, defender = -1;
};
struct BattleStarted {
  int attacker = -1, defender = -1;
  bool timed = false;
  BattleFighters attackers, defenders;
};
struct BattleRound {
  int attacker = -1, defender = -1;
  int round = 0;
  BattleHits hits;
};
struct BattleFinished {
  int winner = -1, loser = -1;
};
struct Elimination {
  int victim = -1, killer = -1;
  Cause how = Cause::SUNK;
  int place = 0;
};
struct MatchWon {
  int ship = -1;
};
struct LeveledUp {
  int ship = -1;
  int level = 1;
};
struct Upgrade {
  int ship = -1;
  ItemRecord item;
  LevelChange change;
};
struct Looted {
  int ship = -1;
  Source source = Source::CACHE;
  std::vector<LootResult> results;  // one for each item
};
struct Impact {
  int ship = -1, other = -1;  // no other: an island
  double speed = 0.0, damage = 0.0;
  engine::Vec2 pos{0.0f};
};
struct EntityAdded {
  int id = 0;
  LootKind kind = LootKind::CRATE;
  engine::Vec2 pos{0.0f};
  CacheItems items;
  int dropper = -1;
};
struct EntityLooted {
  int id = 0;
  int ship = -1;
};
struct EntityMoved {
  int id = 0;
  engine::Vec2 pos{0.0f};
};
struct EntityGone {
  int id = 0;
};
struct CacheLooted {
  int id = 0;
};
struct StormWay {
  Storm::Way way;  // until now
};
struct LobbyHit {
  int target = -1, attacker = -1;
  engine::Vec2 offset{0.0f};  // from the target's place
};
struct LootedCaches {
  engine::FixedList<std::uint8_t, 255> bits;  // that of cache `id`: bit id & 7 of byte id >> 3
};
struct SupplyFull {
  int ship = -1;
  Supply kind = Supply::SHIELD_SMALL;
};
struct CrewLost {
  int ship = -1;
  int left = 0;
};
struct LostBefore {  // to whoever comes: it is no news
  std::vector<Elimination> ships;
};

using Event =
    std::variant<Shot, Broadside, Hit, ShieldBroke, SupplyUsed, SupplyRefused, Harpooned, LineCut, HarpoonMissed,
                 ReelStall, BoardingStarted, BattleStarted, BattleRound, BattleFinished, Elimination, MatchWon,
                 LeveledUp, Upgrade, Looted, Impact, EntityAdded, EntityLooted, EntityMoved, EntityGone, CacheLooted,
                 StormWay, LobbyHit, LootedCaches, SupplyFull, LostBefore, CrewLost>;

// The type in one byte, then the fields: written once for all who hear of it. None is longer than this.
inline constexpr std::size_t LONGEST_EVENT = 8 * 1024;
void write_event(engine::ByteWriter& out, const Event& event);
// The fields, after the type. Nothing when they are none of such an event; `wrong` then names the first.
std::optional<Event> read_event(std::size_t type, engine::ByteReader& in, std::string_view& wrong);

// Changes with the protocol's number and with every change of the events above.
std::uint32_t wire_digest();

}  // namespace kav::wire
