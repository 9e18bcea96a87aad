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

std::optional<bool> has_broadside(const Match& match, const Ship& ship) {
  const double reach = std::min(CANNON.range, match.sim.view.nameplate_radius());
  std::optional<bool> bears;
  for (const Ship* other : match.sim.alive_ships()) {
    if (other == &ship || engine::distance(other->pos2(), ship.pos2()) > reach) continue;
    const auto can_fire = [&](Side side) { return match.combat.can_fire(ship, side, other->pos2()); };
    bears = bears.value_or(false) || can_fire(Side::PORT) || can_fire(Side::STARBOARD);
  }
  return bears;
}

}  // namespace kav
