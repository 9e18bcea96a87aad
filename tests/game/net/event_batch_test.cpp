#include "game/net/event_batch.h"

#include <gtest/gtest.h>

#include "tests/game/net/hex.h"

namespace kav::wire {
namespace {

std::vector<std::uint8_t> written(const Event& event) {
  std::array<std::uint8_t, 4096> room;
  engine::ByteWriter out(room);
  write_event(out, event);
  return {out.written().begin(), out.written().end()};
}

TEST(Events, AreTheseBytes) {
  const Hit hit{.target = 2,
                .attacker = 9,
                .damage = 12.3,
                .shield = 2.3,
                .hull = 10.0,
                .pos = {100.0f, 1.5f, -100.0f},
                .projectile = 77};
  EXPECT_EQ(to_hex(written(hit)), tidy("03 02 09 7b00 1700 6400 fa82 9600 057d 4d00"));

  EventQueue queue;
  queue.push(1000, written(ShieldBroke{5}), false);
  queue.push(1003, written(MatchWon{9}), false);
  EXPECT_EQ(to_hex(queue.cut(1, 3, 1000).batch), tidy("02 01000000 02 e8030000 03 040005 100309"));
}

// One of every type, with something in every field.
std::vector<Event> samples() {
  const ItemRecord gun{ItemType::RIFLE, 3, 1};
  return {Shot{1, {SlotKind::STARBOARD, 2}, {1.0f, 2.0f, 3.0f}, {40.0f, 5.0f, -6.0f}, ProjectileKind::BALL, 4, 60000},
          Broadside{1, Side::STARBOARD, 4},
          Hit{1, -1, 30.0, 10.0, 20.0, {1.0f, 2.0f, 3.0f}, 7},
          ShieldBroke{1},
          SupplyUsed{1, {Supply::REPAIR_BIG, UsePhase::DONE, Bar::HULL, 50.0, 10.0, 60.0}},
          SupplyRefused{1, std::nullopt, Refusal::HOOKED, SupplyAction::REPAIR},
          Harpooned{1, 2, 3, 2, 45.5, {1.0f, 1.5f, -8.0f}},
          LineCut{1, 2},
          HarpoonMissed{1},
          ReelStall{1, 2, 1.5},
          BoardingStarted{1, 2},
          BattleStarted{1, 2, true, {{CAPTAIN, 90.0, 100.0, Weapon::RIFLE, 2}}, {{3, 100.0, 100.0}}},
          BattleRound{1, 2, 5, {{BattleSide::DEFENDER, 1, 10, 25.0, true, true}}},
          BattleFinished{1, 2},
          Elimination{1, 2, Cause::WRECKED, 17},
          MatchWon{1},
          LeveledUp{1, 4},
          Upgrade{1, gun, {{SlotKind::CREW_WEAPON, 9}, 1, 3}},
          Looted{1, Source::BARREL, {{.item = gun, .action = ItemAction::ARM, .slot = {SlotKind::CAPTAIN_WEAPON}}}},
          Impact{1, -1, 9.0, 12.5, {10.0f, 20.0f}},
          EntityAdded{300, LootKind::BARREL, {10.0f, 20.0f}, {gun}, 4},
          EntityLooted{300, 1},
          EntityMoved{300, {10.0f, 20.0f}},
          EntityGone{300},
          CacheLooted{300},
          StormWay{{{10.0f, 20.0f}, {30.0f, 40.0f}}},
          LobbyHit{1, 2, {1.25f, -3.0f}},
          LootedCaches{{1, 2, 255}},
          SupplyFull{1, Supply::REPAIR_SMALL},
          LostBefore{{{1, 2, Cause::STORM, 17}, {3, -1, Cause::SUNK, 16}}},
          CrewLost{1, 2}};
}

TEST(Events, EveryTypeComesOutAsItWentIn) {
  ASSERT_EQ(samples().size(), std::variant_size_v<Event>);
  EventQueue queue;
  for (const Event& event : samples()) queue.push(10, written(event), false);
  const EventQueue::Cut cut = queue.cut(100, 1, 10000);
  const auto batch = read_batch(cut.batch);
  ASSERT_TRUE(batch) << batch.error();
  ASSERT_EQ(batch->events.size(), samples().size());
  for (std::size_t i = 0; i < samples().size(); ++i) {
    const NetEvent& event = batch->events[i];
    EXPECT_EQ(event.seq, 100 + i);
    EXPECT_EQ(event.event.index(), i);
    EXPECT_EQ(to_hex(written(event.event)), to_hex(written(samples()[i])));
  }
  const auto& upgrade = std::get<Upgrade>(batch->events[17].event);
  EXPECT_EQ(upgrade.item, (ItemRecord{ItemType::RIFLE, 3, 1}));
  EXPECT_EQ(upgrade.change.slot, (SlotKey{SlotKind::CREW_WEAPON, 9}));
  const auto& shot = std::get<Shot>(batch->events[0].event);
  EXPECT_NEAR(shot.pos.x, 1.0, 0.066);
  EXPECT_EQ(shot.vel, engine::Vec3(40.0f, 5.0f, -6.0f));
}

TEST(Events, WhatCantBeIsRefusedByName) {
  const std::string start = "02 01000000 01 e8030000 03 ";
  for (const auto& [bytes, field] : {std::pair<std::string, std::string>{start + "20 00", "type"},
                                     {start + "00 00", "type"},
                                     {start + "11 00 01 05", "level"},
                                     {start + "0f 00 01 02 04 01", "how"},
                                     {start + "12 00 01 04 01 00 01 04 00 01", "change"},  // the fifth port cannon
                                     {start + "01 00 01 09 09", "slot"},                   // a shot out of a sailor
                                     {start + "04 00", "ship"},
                                     {start + "04 00 05 00", "end"},
                                     {"02 01000000 03 e8030000 03 040005 100309", "type"}}) {
    const auto batch = read_batch(from_hex(bytes));
    ASSERT_FALSE(batch) << bytes;
    EXPECT_EQ(batch.error(), field) << bytes;
  }
}

TEST(EventQueue, NumbersStepsFromTheFirst) {
  EventQueue queue;
  for (const int step : {1000, 1003, 1300}) queue.push(static_cast<std::uint32_t>(step), written(MatchWon{1}), false);
  const auto batch = read_batch(queue.cut(1, 0, 1000).batch);
  ASSERT_TRUE(batch);
  EXPECT_EQ(batch->events[0].step, 1000u);
  EXPECT_EQ(batch->events[1].step, 1003u);
  EXPECT_EQ(batch->events[2].step, 1255u) << "as late as a byte can tell";
}

TEST(EventQueue, WhatDoesntFitWaitsOrIsDropped) {
  for (const bool cosmetic : {false, true}) {
    EventQueue queue;
    for (int i = 0; i < 300; ++i) queue.push(1, written(MatchWon{1}), cosmetic);
    EXPECT_EQ(queue.cut(1, 0, 1000).events, 255);
    EXPECT_EQ(queue.cut(256, 0, 1000).events, cosmetic ? 0 : 45);
    EXPECT_TRUE(queue.empty());
  }

  EventQueue queue;
  queue.push(1, written(MatchWon{1}), false);
  queue.push(1, written(Hit{}), false);  // too long
  queue.push(1, written(MatchWon{2}), true);
  queue.push(1, written(MatchWon{3}), false);
  const EventQueue::Cut cut = queue.cut(1, 0, 20);
  EXPECT_EQ(cut.events, 1);
  EXPECT_EQ(cut.dropped, 1);
  const auto rest = read_batch(queue.cut(2, 0, 1000).batch);
  ASSERT_TRUE(rest);
  ASSERT_EQ(rest->events.size(), 2u);
  EXPECT_TRUE(std::holds_alternative<Hit>(rest->events[0].event));
  EXPECT_EQ(std::get<MatchWon>(rest->events[1].event).ship, 3);
}

TEST(EventQueue, AnEventLongerThanABatchGoesAlone) {
  EventQueue queue;
  LootedCaches caches;
  while (!caches.bits.full()) caches.bits.push_back(1);
  queue.push(1, written(caches), false);
  queue.push(1, written(MatchWon{1}), false);
  EXPECT_EQ(queue.cut(1, 0, 100).events, 1);
  EXPECT_FALSE(queue.empty());
}

}  // namespace
}  // namespace kav::wire
