// What has changed about a ship since the record that a viewer holds: a few bytes where a whole record has 38.
#pragma once

#include "engine/bytes.h"
#include "game/net/ship_record.h"

namespace kav::wire {

inline constexpr std::size_t MAX_CHANGES = 40;  // bytes

// Writes the ship's number and whatever differs, with room for MAX_CHANGES, and returns how many bytes that took;
// 0 when nothing differs. A viewer who doesn't hold the ship yet (no record) is told all that isn't 0.
std::size_t write_changes(std::uint8_t* to, int id, const ShipRecord& now, const ShipRecord* held);

// After the ship's number: brings the record up to date. False when the bytes are none that write_changes() makes.
bool read_changes(engine::ByteReader& in, ShipRecord& held);

}  // namespace kav::wire
