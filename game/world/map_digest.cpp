#include "game/world/map_digest.h"

namespace kav {
namespace {

std::int64_t centimetres(double metres) { return static_cast<std::int64_t>(engine::round_half_away(metres * 100.0)); }

}  // namespace

void MapHash::add(std::int64_t number) {
  const auto bits = static_cast<std::uint32_t>(number);
  const char bytes[] = {static_cast<char>(bits), static_cast<char>(bits >> 8), static_cast<char>(bits >> 16),
                        static_cast<char>(bits >> 24)};
  _value = engine::fnv1a({bytes, 4}, _value);
}

void MapHash::add(std::string_view text) {
  _value = engine::fnv1a(text, _value);
  add(text.size());
}

std::uint32_t map_digest(const WorldMap& map) {
  MapHash hash;
  hash.add(word(map.mode));
  hash.add(centimetres(map.radius));
  hash.add(map.islands.size());
  for (const IslandInfo& island : map.islands) {
    hash.add(centimetres(island.pos.x));
    hash.add(centimetres(island.pos.y));
    hash.add(centimetres(island.radius));
    hash.add(island.large);
  }
  hash.add(map.anchors.size());
  for (const LootAnchor& anchor : map.anchors) {
    hash.add(centimetres(anchor.pos.x));
    hash.add(centimetres(anchor.pos.y));
    hash.add(centimetres(anchor.pos.z));
    hash.add(anchor.index);
    hash.add(anchor.island);
    hash.add(word(anchor.kind));
    hash.add(word(anchor.table));
  }
  return hash.value() & 0x7FFFFFFF;
}

}  // namespace kav
