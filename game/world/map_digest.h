// A number by which client and server see whether they have built the same map.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/hash.h"
#include "game/world/world_gen.h"

namespace kav {

// Whole numbers and texts, fed one after the other to a 32-bit hash.
class MapHash {
 public:
  void add(std::int64_t number);  // its lowest 32 bits
  void add(std::string_view text);
  std::uint32_t value() const { return _value; }

 private:
  std::uint32_t _value = engine::FNV_START;
};

// 31 bits over the mode, the islands and the caches' places, to a centimetre.
std::uint32_t map_digest(const WorldMap& map);

}  // namespace kav
