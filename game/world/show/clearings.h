// Where plants and rocks keep away: around each cache and hut, and between it and the sea, from where players look for
// it.
#pragma once

#include <vector>

#include "game/world/show/huts.h"

namespace kav {

class Clearings {
 public:
  Clearings(const World& world, std::span<const Hut> huts);

  // Whether something of this radius may stand here.
  bool allow(const IslandInfo& island, const engine::Vec2& pos, double radius) const;

 private:
  struct Strip {
    engine::Vec2 from, way;  // `way` is a unit vector
  };
  std::vector<std::vector<Strip>> _strips;  // by island
};

}  // namespace kav
