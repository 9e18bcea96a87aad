// How near the shore is, all over a map: what the sea's colour and surf follow.
#pragma once

#include <span>

#include "engine/show/image.h"
#include "game/world/island.h"

namespace kav {

// Where water stops being shallow.
inline constexpr double SHORE_RANGE_M = 120.0;

struct ShoreMap {
  // 0 on land, 65535 from SHORE_RANGE_M on, with the high byte in red and the low one in green: breakers follow it,
  // and 256 steps would show in them. Between islands their shares are multiplied.
  engine::Image image;
  // Of the square that it covers: its lowest x and z, and 1 / its side in both directions.
  engine::Vec4 rect{0.0f};
};

// Takes some tens of milliseconds for the largest maps.
ShoreMap draw_shore_map(std::span<const IslandInfo> islands, double map_radius);

}  // namespace kav
