// One island: where it lies, its shore and its ground.
//
// The shore is a circle with three waves along it. The ground rises from the shore over a beach to a hill,
// on large islands with a peak. The rules and the drawn terrain use the same functions, so that caches and
// props stand on what is seen. Angles on the map run from +x toward +z.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/exact.h"
#include "engine/maths.h"

namespace kav {

enum class IslandKind { PALM, SANDBAR, ROCKY };

// The offset of a distance at an angle.
engine::Vec2 polar(double angle, double distance);
inline constexpr double GOLDEN_ANGLE = 2.39996;  // from each to the next, it spreads things evenly about a middle

struct IslandInfo {
  engine::Vec2 pos{0.0f};
  double radius = 0.0;  // of the circle that ships run into; the shore lies wholly inside it
  bool large = false;
  std::string name;
  std::vector<engine::Vec2> outline;  // on the shore, from +x toward +z
  int index = 0;

  IslandKind kind = IslandKind::PALM;
  int village = 0;  // huts of the village on it

  double rv = 0.0;                       // shore radius without its waves
  std::array<float, 3> amps{}, phs{};    // of the waves, which are 2, 3 and 5 to a round
  double beach_u = 0.95, beach_h = 0.0;  // where the beach ends inland, and its height there
  double hill = 0.0;
  double peak_h = 0.0, peak_r = 1.0;  // no height: no peak
  engine::Vec2 peak_off{0.0f};        // from the centre
  double depth = 0.0;                 // of the sea beside the island
  engine::exact::Noise bumps{0};      // one for the whole map, by place

  double shore_r(double angle) const;
  // The ground's height at an offset from the centre, below zero beyond the shore.
  double height_local(const engine::Vec2& local) const;
  // The same for a caller who knows u, the offset's length as a share of the shore radius there.
  double height_u(double u, const engine::Vec2& local) const;
};

}  // namespace kav
