/*
 * Lists where huts stand and how low each one sits. find_huts first turns the loot anchors that
 * are not drawn as chests into huts with caches, then appends the villages to the same list.
 * Positions follow from the world and its props seed alone, so the same world gives the same huts.
 */
#include "game/world/show/huts.h"

namespace kav {
namespace {

using engine::Vec2;

constexpr double VILLAGE_GAP = 0.3;  // radians along the shore
constexpr Range VILLAGE_INLAND_M{11.0, 16.0};
constexpr double CLOSEST_M = 10.0;

constexpr float HALF_M = 2.4f;
constexpr double SUNK_M = 0.15;

// Side by side along the shore that looks toward the middle of the map, where the ships wait.
void add_village(std::vector<Hut>& huts, const IslandInfo& island, engine::Random random) {
  const double middle = engine::exact::atan2(-island.pos.y, -island.pos.x);
  const std::size_t first = huts.size();
  for (int i = 0; i < island.village; ++i) {
    // Spread evenly about the middle: a village of three gets offsets of -0.3, 0 and 0.3 radians
    // before the small random shift.
    const double angle = middle + (i - 0.5 * (island.village - 1)) * VILLAGE_GAP + random.real(-0.05, 0.05);
    const Vec2 local = polar(angle, island.shore_r(angle) - random.real(VILLAGE_INLAND_M[0], VILLAGE_INLAND_M[1]));
    const auto is_close = [&](const Hut& other) { return engine::distance(other.pos, island.pos + local) < CLOSEST_M; };
    // A hut too close to another of its village is dropped and not tried again, so a village may
    // end up smaller than asked. Huts listed before first are not checked.
    if (std::any_of(huts.begin() + static_cast<std::ptrdiff_t>(first), huts.end(), is_close)) continue;
    huts.push_back({island.index, island.pos + local, polar(angle, 1.0), false});
  }
}

}  // namespace

bool cache_has_chest(Mode mode, CacheKind kind, int anchor_index) {
  // Outside the tutorial, large caches with index 0, 3, 6 and so on are huts.
  if (kind == CacheKind::LARGE) return mode_row(mode).tutorial || anchor_index % 3 != 0;
  return kind == CacheKind::CHEST;
}

std::vector<Hut> find_huts(const World& world) {
  std::vector<Hut> huts;
  for (const LootAnchor& anchor : world.loot_anchors()) {
    if (cache_has_chest(world.mode(), anchor.kind, anchor.index)) continue;
    huts.push_back({anchor.island, engine::flat(anchor.pos), anchor.facing, true});
  }
  for (const IslandInfo& island : world.islands()) {
    if (island.village > 0) add_village(huts, island, engine::Random(world.props_seed()));
  }
  return huts;
}

double hut_height(const World& world, const Vec2& pos) {
  double lowest = world.height_at(pos);
  for (const Vec2& side : {Vec2(1, 0), Vec2(0, 1), Vec2(-1, 0), Vec2(0, -1)}) {
    lowest = std::min(lowest, world.height_at(pos + side * HALF_M));
  }
  return lowest - SUNK_M;
}

}  // namespace kav
