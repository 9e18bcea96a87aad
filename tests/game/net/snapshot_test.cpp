#include <gtest/gtest.h>

#include "engine/random.h"
#include "game/net/snapshot_book.h"
#include "game/net/snapshot_feed.h"
#include "tests/game/net/hex.h"

namespace kav::wire {
namespace {

ShipRecord at(double x, double z) { return q_ship({.pos = {x, z}, .yaw = -engine::PI, .level = 0}, {}); }

TEST(ShipChanges, ANewShipIsTheseBytes) {
  std::array<std::uint8_t, MAX_CHANGES> bytes;
  const std::size_t size = write_changes(bytes.data(), 4, at(100.0, -100.0), nullptr);
  EXPECT_EQ(to_hex(std::span(bytes).first(size)), tidy("04 12 fa82 057d 2f"));
}

TEST(ShipChanges, AMoveTakesFourBytesAndAStillShipNone) {
  std::array<std::uint8_t, MAX_CHANGES> bytes;
  const ShipRecord before = at(100.0, -100.0);
  EXPECT_EQ(write_changes(bytes.data(), 4, before, &before), 0u);
  EXPECT_EQ(write_changes(bytes.data(), 4, at(116.0, -116.0), &before), 4u);
  EXPECT_EQ(write_changes(bytes.data(), 4, at(117.0, -116.0), &before), 6u);
}

TEST(ShipChanges, WhatNobodyWritesIsRefused) {
  for (const std::string_view bytes : {"80 10", "80 40", "80 04 13", "10"}) {
    const std::vector<std::uint8_t> changes = from_hex(bytes);
    engine::ByteReader in(changes);
    ShipRecord held;
    EXPECT_FALSE(read_changes(in, held)) << bytes;
  }
}

// A room, one of its viewers, and the wire between them.
struct Watch {
  explicit Watch(int count) : ships(count), fleet(count), feed(count), book(count), urgency(count, 4.0f) {}

  void sail(engine::Random& rng) {
    const std::span<ShipRecord> records = fleet.open();
    for (int i = 0; i < ships; ++i) {
      ShipRecord& record = records[i];
      if (step == 0) record = at(rng.real(-2000.0, 2000.0), rng.real(-2000.0, 2000.0));
      if (rng.chance(0.7)) record.x = static_cast<std::uint16_t>(record.x + rng.whole(-5, 5));
      if (rng.chance(0.3)) record.yaw = static_cast<std::uint16_t>(rng.bits());
      if (rng.chance(0.05)) record.hull = static_cast<std::uint16_t>(rng.bits());
      if (rng.chance(0.05)) record.flags ^= F_HARPOONED;
      if (rng.chance(0.02)) record.loadout = loadout_bytes({.port = {rng.whole(1, 4)}});
      if (rng.chance(0.02)) record = {};
    }
    fleet.close();
    ++step;
  }
  std::span<const std::uint8_t> write(SnapshotNews news = {}) {
    news.step = step;
    news.acked = acked;
    news.urgency = urgency;
    news.sum = true;
    return feed.write(fleet, news, room);
  }
  const Snapshot* read(std::span<const std::uint8_t> packet) {
    const auto snapshot = book.read(packet);
    EXPECT_TRUE(snapshot) << snapshot.error().field;
    if (!snapshot) return nullptr;
    acked = (*snapshot)->header.seq;
    return *snapshot;
  }

  const int ships;
  FleetLog fleet;
  SnapshotFeed feed;
  SnapshotBook book;
  std::vector<float> urgency;
  SnapshotFeed::Room room;
  std::uint32_t step = 0;
  int acked = -1;
};

// The sum at the end of each snapshot finds any difference between what the server thinks and what the viewer holds.
TEST(Snapshots, BothEndsHoldTheSameWhateverIsLost) {
  for (const double loss : {0.0, 0.3, 0.9}) {
    engine::Random rng(5);
    Watch watch(60);
    int read = 0;
    for (int i = 0; i < 3000; ++i) {
      watch.sail(rng);
      for (float& urgency : watch.urgency) {
        if (rng.chance(0.1)) urgency = rng.chance(0.5) ? 1.0f : rng.chance(0.5) ? NOT_NOW : OUT_OF_SIGHT;
      }
      const int own_id = i / 50 % 3;
      const OwnRecord own = q_own_ship({.captain_hp = rng.real(0.0, 100.0), .eliminations = own_id});
      const std::size_t cap = 400 + i % 300;
      const std::span<const std::uint8_t> packet =
          watch.write({.own_id = own_id, .own = i % 9 ? &own : nullptr, .watching = i / 200 % 2 == 1, .cap = cap});
      ASSERT_LE(packet.size(), cap);
      if (rng.chance(loss)) continue;
      ASSERT_TRUE(watch.read(packet));
      ++read;
      for (int ship = 0; ship < watch.ships; ++ship) {
        ASSERT_FALSE(watch.urgency[ship] == OUT_OF_SIGHT && watch.book.sight().sees(ship));
      }
    }
    EXPECT_GT(read, 200);
  }
}

TEST(Snapshots, WhatDoesntFitIsToldByUrgency) {
  Watch watch(50);
  engine::Random rng(5);
  watch.sail(rng);
  watch.urgency[40] = 900.0f;
  const Snapshot* first = watch.read(watch.write({.cap = 100}));
  ASSERT_TRUE(first);
  EXPECT_EQ(first->told[0], 40);
  EXPECT_TRUE(watch.feed.shows(40));
  EXPECT_FALSE(watch.feed.shows(49));

  watch.sail(rng);
  watch.urgency[30] = 2.0f;  // new to the viewer, so it goes before the most urgent that he knows
  const Snapshot* second = watch.read(watch.write({.cap = 100}));
  ASSERT_TRUE(second);
  EXPECT_EQ(std::ranges::count(second->told, 40), 0);
  EXPECT_TRUE(watch.feed.shows(40)) << "he still has a fair picture of it";
}

TEST(Snapshots, CarryTheOwnShipAndTheShortLists) {
  Watch watch(5);
  engine::Random rng(5);
  watch.sail(rng);
  const OwnRecord own = q_own_ship({.pos = {7.0f, 8.0f}, .captain_hp = 90.0});
  const std::array lines{HookLine{1, 2, 3, 4, 55.5, 655.36}, HookLine{1, 255}};
  const std::array pairs{TowedPair{1, 2, 1.4, 3.0, 30.0, FLEEING}, TowedPair{1, 255}};
  const std::array crates{CrateSpot{65536 + 7, {10.0f, 20.0f}}};
  const Snapshot* snapshot = watch.read(watch.write({.input_ack = 5,
                                                     .alive = 300,
                                                     .room = 259,
                                                     .own_id = 3,
                                                     .own = &own,
                                                     .lines = lines,
                                                     .pairs = pairs,
                                                     .crates = crates}));
  ASSERT_TRUE(snapshot);
  EXPECT_EQ(snapshot->header.alive, 255);
  EXPECT_EQ(snapshot->header.epoch, 3);
  EXPECT_TRUE(snapshot->header.flags & H_NOACT);
  EXPECT_EQ(snapshot->header.own_id, 3);
  EXPECT_EQ(snapshot->own.value().captain_hp, 90.0);
  ASSERT_EQ(snapshot->lines.size(), 1u) << "a line to nowhere is left out";
  EXPECT_EQ(snapshot->lines[0].hp, 55.5);
  EXPECT_EQ(snapshot->lines[0].length, 655.35);
  ASSERT_EQ(snapshot->pairs.size(), 1u) << "and so is whoever would be towed there";
  EXPECT_EQ(snapshot->pairs[0].tension, 1.0);
  EXPECT_EQ(snapshot->pairs[0].stall, 25.5);
  EXPECT_EQ(snapshot->crates[0].id, 7);

  const std::vector<HookLine> many(300, HookLine{1, 2});
  EXPECT_TRUE(watch.read(watch.write({.lines = many}))->lines.empty()) << "there is no room for so many";
}

TEST(Snapshots, ABaseIsGoodForFortySnapshots) {
  Watch watch(3);
  engine::Random rng(5);
  watch.sail(rng);
  watch.read(watch.write());
  const std::span<const std::uint8_t> packet = watch.write();
  const std::vector<std::uint8_t> on_first(packet.begin(), packet.end());
  for (int i = 0; i < 39; ++i) {
    watch.acked = -1;
    watch.read(watch.write());
  }
  EXPECT_TRUE(watch.book.read(on_first)) << "and reading it again changes nothing";
  watch.acked = -1;
  watch.read(watch.write());
  const auto late = watch.book.read(on_first);
  ASSERT_FALSE(late);
  EXPECT_EQ(late.error().fault, SnapshotFault::NO_BASE);
}

TEST(Snapshots, ALongSilenceAboutAShipIsNoHarm) {
  Watch watch(3);
  engine::Random rng(5);
  for (int i = 0; i < 140; ++i) {  // longer than records are kept
    watch.sail(rng);
    ASSERT_TRUE(watch.read(watch.write()));
    watch.urgency[0] = NOT_NOW;
  }
}

TEST(Snapshots, AServerRemembersThirtyTwo) {
  Watch watch(3);
  engine::Random rng(5);
  watch.sail(rng);
  watch.read(watch.write());
  for (int i = 0; i < 30; ++i) watch.write();
  EXPECT_EQ(watch.book.read(watch.write()).value()->header.base, 0);
  EXPECT_EQ(watch.book.read(watch.write()).value()->header.base, NO_BASE);
}

TEST(Snapshots, DamageChangesNothingInTheBook) {
  Watch watch(20);
  engine::Random rng(5);
  watch.sail(rng);
  const OwnRecord own = q_own_ship({.captain_hp = 90.0});
  watch.read(watch.write({.own_id = 3, .own = &own}));
  const std::vector<ShipRecord> held = watch.book.sight().ships;
  watch.sail(rng);
  const std::span<const std::uint8_t> packet = watch.write({.own_id = 3, .own = &own});
  for (std::size_t size = 0; size < packet.size(); ++size) {
    const auto cut_short = watch.book.read(packet.first(size));
    ASSERT_FALSE(cut_short) << size;
    EXPECT_EQ(cut_short.error().fault, SnapshotFault::MALFORMED);
  }
  std::vector<std::uint8_t> damaged(packet.begin(), packet.end());
  damaged.back() ^= 1;
  EXPECT_EQ(watch.book.read(damaged).error().fault, SnapshotFault::SUM);
  EXPECT_EQ(watch.book.sight().ships, held);
  EXPECT_TRUE(watch.book.read(packet));
}

}  // namespace
}  // namespace kav::wire
