#include "game/net/snapshot.h"

namespace kav::wire {

void HeldSum::add(int ship, const ShipRecord& record) {
  const auto id = static_cast<std::uint8_t>(ship);
  add(&id, sizeof id);
  add(&record, sizeof record);
}

void HeldSum::add(const OwnRecord& own) { add(own.data(), own.size()); }

void HeldSum::add(const void* memory, std::size_t size) {
  _sum = engine::fnv1a({static_cast<const char*>(memory), size}, _sum);
}

}  // namespace kav::wire
