#include "game/hud/show/chances.h"

namespace kav {

bool races_at_shore(const Ship& ship, std::span<const IslandInfo> islands) {
  constexpr double FAST = 9.5, AHEAD_S = 4.0, AGROUND_M = -5.0, AHEAD = 0.61;  // radians off the bow
  if (ship.speed < FAST) return false;
  return std::ranges::any_of(islands, [&](const IslandInfo& island) {
    const double gap = engine::distance(ship.pos2(), island.pos) - island.radius;
    return gap >= AGROUND_M && gap <= ship.speed * AHEAD_S && ship.off_bow(island.pos) < AHEAD;
  });
}

bool has_broadside(const Sim& sim, const Ship& ship, Side side) {
  if (Rules::loaded_cannons(ship.state, side) == 0) return false;
  const double reach = std::min(CANNON.range, sim.view.nameplate_radius());
  return std::ranges::any_of(sim.alive_ships(), [&](const Ship* other) {
    return other != &ship && engine::distance(other->pos2(), ship.pos2()) <= reach;
  });
}

}  // namespace kav
