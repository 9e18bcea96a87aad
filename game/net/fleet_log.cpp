#include "game/net/fleet_log.h"

namespace kav::wire {

FleetLog::FleetLog(int ships)
    : _ships(ships), _records(static_cast<std::size_t>(ships) * KEPT), _unchanged_since(ships, 1) {}

std::span<ShipRecord> FleetLog::open() {
  const ShipRecord* const last = row(_newest++);
  const std::span next(&_records[_newest % KEPT * _ships], static_cast<std::size_t>(_ships));
  std::copy_n(last, next.size(), next.begin());
  return next;
}

void FleetLog::close() {
  const ShipRecord* const now = row(_newest);
  const ShipRecord* const last = row(_newest - 1);
  for (int i = 0; i < _ships; ++i) {
    if (!(now[i] == last[i])) _unchanged_since[i] = _newest;
  }
}

}  // namespace kav::wire
