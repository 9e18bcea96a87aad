#include "game/net/ship_record.h"

#include <gtest/gtest.h>

#include "game/rules/kav_config.h"
#include "tests/game/net/hex.h"

namespace kav::wire {
namespace {

TEST(ShipRecord, ReadsAsItWasSeen) {
  const ShipSight sight{.pos = {120.0f, -900.0f},
                        .yaw = 1.0,
                        .speed = 9.5,
                        .helm = {2, -1.0},
                        .hull = 123.4,
                        .shield = 50.0,
                        .flags = F_ALIVE | F_HARPOONED,
                        .level = 3,
                        .drift = {-1.5f, 0.5f},
                        .use = SupplyUse{Supply::REPAIR_BIG, 1.0}};
  const ShipSight read = dq_ship(q_ship(sight, {}));
  EXPECT_NEAR(engine::distance(read.pos, sight.pos), 0.0, 0.1);
  EXPECT_NEAR(read.yaw, 1.0, 0.0001);
  EXPECT_EQ(read.speed, 9.5);
  EXPECT_EQ(read.helm.throttle, 2);
  EXPECT_EQ(read.helm.rudder, -1.0);
  EXPECT_NEAR(read.hull, 123.4, 1e-9);
  EXPECT_EQ(read.shield, 50.0);
  EXPECT_EQ(read.flags, unsigned{F_ALIVE | F_HARPOONED | F_USING});
  EXPECT_EQ(read.level, 3);
  EXPECT_NEAR(engine::distance(read.drift, sight.drift), 0.0, 1e-6);
  ASSERT_TRUE(read.use);
  EXPECT_EQ(read.use->kind, Supply::REPAIR_BIG);
  EXPECT_EQ(read.use->progress, 1.0);
}

TEST(ShipRecord, ClampsWhatIsTooMuch) {
  const ShipRecord record = q_ship({.speed = 20.0, .hull = 1e9, .level = 9, .drift = {-20.0f, 0.0f}}, {});
  EXPECT_EQ(record.speed, 127);
  EXPECT_EQ(record.hull, 65535);
  EXPECT_EQ(record.level, 7 << 5);
  EXPECT_EQ(record.drift[0], -127);
}

TEST(Loadout, IsPackedByHalfBytesAndReadsBack) {
  const LoadoutBytes cannon = loadout_bytes({.port = {2}});
  EXPECT_EQ(to_hex(std::span(cannon.bytes).first(cannon.size)), tidy("10 20 00 00 10"));

  Loadout full{.port = {1, 2, 3, 4},
               .starboard = {4, 4, 4, 4},
               .harpoons = {1, 1, 2, 3},
               .captain_gun = 4,
               .supplies = {4, 0, 2, 1}};
  for (int i = 0; const GearSlot& gear : GEAR) full.gear.*gear.level = 1 + i++ % MAX_LEVEL;
  while (!full.crew_guns.full()) full.crew_guns.push_back(3);
  EXPECT_EQ(loadout_from_bytes(loadout_bytes(full)), full);
  EXPECT_EQ(loadout_from_bytes({}), Loadout());
}

TEST(Loadout, ReadsAsOneThatAShipCanHaveWhateverTheBytesAre) {
  LoadoutBytes bytes{LoadoutBytes::ROOM};
  bytes.bytes.fill(0xFF);
  const Loadout loadout = loadout_from_bytes(bytes);
  EXPECT_EQ(loadout.port, (engine::FixedList<int, 4>{4, 4, 4, 4}));
  EXPECT_EQ(loadout.starboard, loadout.port);
  bytes.bytes[0] = 0;  // no cannons, so that the rest is reached
  EXPECT_EQ(loadout_from_bytes(bytes).supplies[0], SUPPLIES[0].stack);
}

}  // namespace
}  // namespace kav::wire
