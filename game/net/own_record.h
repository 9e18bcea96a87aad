// What only a ship's own captain is told, and whoever watches him: its exact place, its timers, the people aboard.
//
// The place travels in every snapshot, the rest in groups, each only when something in it has changed.
#pragma once

#include <array>
#include <optional>

#include "engine/fields.h"
#include "engine/fixed_list.h"
#include "engine/maths.h"
#include "game/rules/words.h"

namespace kav::wire {

struct OwnShip {
  engine::Vec2 pos{0.0f};
  double yaw = 0.0, speed = 0.0;
  engine::Vec2 drift{0.0f};  // velocity beyond what the ship sails
  engine::ByKind<Supply, int> supplies;
  std::optional<Supply> use_kind;
  double use_t = 0.0;
  double loot_progress = 0.0;                                                 // 0 to 1
  std::array<double, 4> port_reload{}, starboard_reload{}, harpoon_reload{};  // seconds; 0: ready, or no such slot
  double harpoon_shot_timer = 0.0, combat_timer = 0.0;
  double captain_hp = 0.0;
  engine::FixedList<double, 10> crew_hp;
  int eliminations = 0, items_collected = 0;
};

using OwnRecord = std::array<std::uint8_t, 49>;

OwnRecord q_own_ship(const OwnShip& ship);
std::optional<OwnShip> dq_own_ship(const OwnRecord& record);  // nothing when no ship is like that

// Writes what has changed since the record that the viewer holds, and brings that one up to date. Who only watches the
// ship isn't told of its reloads.
void write_own_changes(engine::ByteWriter& out, const OwnRecord& now, OwnRecord& held, bool watching);
void read_own_changes(engine::ByteReader& in, OwnRecord& held);

void describe_own_ship(engine::FieldForm& form);

}  // namespace kav::wire
