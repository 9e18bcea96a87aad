#include "game/net/own_record.h"

#include <gtest/gtest.h>

namespace kav::wire {
namespace {

std::size_t size_of_changes(const OwnRecord& now, OwnRecord& held, bool watching = false) {
  std::array<std::uint8_t, 100> room;
  engine::ByteWriter out(room);
  write_own_changes(out, now, held, watching);
  return out.size();
}

TEST(OwnRecord, TimersThatRunNeverReadAsDone) {
  for (const auto& [seconds, byte] :
       {std::pair{0.0, 0}, {0.001, 1}, {0.1, 2}, {12.7, 254}, {12.75, 255}, {99.0, 255}}) {
    EXPECT_EQ(q_own_ship({.port_reload = {seconds}})[20], byte) << seconds;
  }
  EXPECT_EQ(q_own_ship({.combat_timer = 0.3})[33], 1);
}

TEST(OwnRecord, ReadsAsItWas) {
  const OwnShip ship{.pos = {100.0f, -4000.0f},
                     .yaw = -2.0,
                     .speed = -1.25,
                     .supplies = {1, 2, 3, 4},
                     .use_kind = Supply::SHIELD_BIG,
                     .use_t = 1.5,
                     .harpoon_reload = {0.0, 0.0, 0.0, 5.0},
                     .captain_hp = 80.0,
                     .crew_hp = {100.0, 55.0},
                     .eliminations = 3,
                     .items_collected = 300};
  const auto read = dq_own_ship(q_own_ship(ship));
  ASSERT_TRUE(read);
  EXPECT_NEAR(engine::distance(read->pos, ship.pos), 0.0, 0.001);
  EXPECT_EQ(read->speed, -1.25);
  EXPECT_EQ(read->supplies, ship.supplies);
  EXPECT_EQ(read->use_kind, ship.use_kind);
  EXPECT_EQ(read->use_t, 1.5);
  EXPECT_EQ(read->harpoon_reload[3], 5.0);
  EXPECT_EQ(read->crew_hp, ship.crew_hp);
  EXPECT_EQ(read->items_collected, 300);

  OwnRecord wrong = q_own_ship(ship);
  wrong[35] = 11;  // crewmates
  EXPECT_FALSE(dq_own_ship(wrong));
}

TEST(OwnRecord, OnlyWhatChangedTravels) {
  OwnShip ship{.port_reload = {5.0}, .captain_hp = 100.0};
  OwnRecord held{};
  EXPECT_EQ(size_of_changes(q_own_ship(ship), held), 16u + 8u + 1u);
  EXPECT_EQ(held, q_own_ship(ship));
  ship.pos.x = 10.0f;
  EXPECT_EQ(size_of_changes(q_own_ship(ship), held), 16u);
  ship.port_reload = {4.0};
  EXPECT_EQ(size_of_changes(q_own_ship(ship), held, true), 16u) << "who watches isn't told of reloads";
  EXPECT_EQ(size_of_changes(q_own_ship(ship), held), 16u + 8u) << "and so can't be thought to know them";
}

}  // namespace
}  // namespace kav::wire
