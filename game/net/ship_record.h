// A ship as the others see it, in the steps in which it travels.
//
// Records are compared and copied by the thousand, so they are plain memory without gaps. What is aboard a ship is
// packed tighter than the rest, since it is long and seldom changes.
#pragma once

#include <cstring>
#include <optional>
#include <type_traits>

#include "engine/fixed_list.h"
#include "game/net/quantise.h"
#include "game/rules/slot_key.h"

namespace kav::wire {

// What a ship carries, by level. A slot of level 0 doesn't exist.
struct Loadout {
  engine::FixedList<int, 4> port, starboard, harpoons;
  Gear gear;
  int captain_gun = 1;
  engine::ByKind<Supply, int> supplies;
  engine::FixedList<int, 10> crew_guns;  // one for each crewmate

  bool operator==(const Loadout&) const = default;
};

// Half a byte for each number.
struct LoadoutBytes {
  static constexpr std::size_t ROOM = 18;
  std::uint8_t size = 0;
  std::array<std::uint8_t, ROOM> bytes{};  // 0 beyond the size

  bool operator==(const LoadoutBytes& other) const { return std::memcmp(this, &other, sizeof(LoadoutBytes)) == 0; }
};
static_assert(std::has_unique_object_representations_v<LoadoutBytes>);
LoadoutBytes loadout_bytes(const Loadout& loadout);
Loadout loadout_from_bytes(const LoadoutBytes& packed);  // whatever the bytes are, it is one that a ship can have

enum ShipFlag : std::uint16_t {
  F_ALIVE = 1,
  F_SINKING = 2,
  F_LOCKED = 4,  // in a deck battle
  F_CUTTING = 8,
  F_HARPOONED = 16,
  F_TOWING = 32,
  F_BOARDING = 64,
  F_IN_STORM = 128,
  F_USING = 256,  // a supply
  F_LOOTING = 512,
};

struct SupplyUse {
  Supply kind = Supply::SHIELD_SMALL;
  double progress = 0.0;  // 0 to 1
};

struct ShipSight {
  engine::Vec2 pos{0.0f};
  double yaw = 0.0, speed = 0.0;
  Helm helm;
  double hull = 0.0, shield = 0.0;
  unsigned flags = 0;  // of ShipFlag; F_USING follows from `use`
  int level = 1;
  engine::Vec2 drift{0.0f};  // velocity beyond what the ship sails
  std::optional<SupplyUse> use;
};

struct ShipRecord {
  std::uint16_t x = 0, z = 0, yaw = 0, hull = 0, shield = 0, flags = 0;
  std::int8_t speed = 0;
  std::uint8_t helm = 0, level = 0;  // level: in the upper three bits
  std::array<std::int8_t, 2> drift{};
  std::uint8_t supply = 0;
  LoadoutBytes loadout;
  std::uint8_t unused = 0;

  bool operator==(const ShipRecord& other) const { return std::memcmp(this, &other, sizeof(ShipRecord)) == 0; }
};
static_assert(std::has_unique_object_representations_v<ShipRecord>);

ShipRecord q_ship(const ShipSight& sight, const LoadoutBytes& loadout);
ShipSight dq_ship(const ShipRecord& record);

}  // namespace kav::wire
