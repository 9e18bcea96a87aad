// The records of a room's ships at its last steps.
//
// All viewers of a room share it: what one of them holds of a ship is told by the number of the picture in which he
// last got it, four bytes in place of a record.
#pragma once

#include <span>
#include <vector>

#include "game/net/ship_record.h"

namespace kav::wire {

class FleetLog {
 public:
  explicit FleetLog(int ships);

  int ships() const { return _ships; }
  // Begins the next picture as a copy of the last one. Write into it what has changed, then call close().
  std::span<ShipRecord> open();
  void close();

  std::uint32_t newest() const { return _newest; }  // number of the newest picture; the first is 1
  std::uint32_t oldest() const { return _newest < KEPT ? 1 : _newest - KEPT + 1; }  // that is kept
  const ShipRecord& record(int ship, std::uint32_t picture) const { return row(picture)[ship]; }
  // The picture since which the ship looks as it does now.
  std::uint32_t unchanged_since(int ship) const { return _unchanged_since[ship]; }

 private:
  // At 30 pictures a second longer than any base can reach back over a link that one can play on.
  static constexpr std::uint32_t KEPT = 128;

  const ShipRecord* row(std::uint32_t picture) const { return &_records[picture % KEPT * _ships]; }

  const int _ships;
  std::uint32_t _newest = 0;
  std::vector<ShipRecord> _records;  // KEPT pictures in turn
  std::vector<std::uint32_t> _unchanged_since;
};

}  // namespace kav::wire
