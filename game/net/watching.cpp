#include "game/net/watching.h"

#include "game/net/messages.h"

namespace kav {
namespace {

bool is_afloat(const Sim& sim, int ship) {
  const Ship* found = sim.ship_by_id(ship);
  return found && found->afloat();
}

// Who sank a ship; if he has been sunk himself, who sank him, and so on. −1: nobody.
int killer_afloat(const Sim& sim, int victim) {
  int ship = victim;
  for (std::size_t i = 0; i < sim.ships().size() && ship >= 0 && !is_afloat(sim, ship); ++i) {
    ship = sim.referee.stats(sim.ships()[ship]).killer_id;
  }
  return is_afloat(sim, ship) ? ship : -1;
}

}  // namespace

int ship_to_watch(const Sim& sim, int own, int now_watched, int wanted) {
  if (wanted == Request::KILLER) wanted = killer_afloat(sim, own);
  if (is_afloat(sim, wanted)) return wanted;

  const std::vector<Ship*>& afloat = sim.alive_ships();
  if (afloat.empty()) return -1;
  if (wanted == Request::PREVIOUS_SHIP) {
    const auto at = std::ranges::lower_bound(afloat, now_watched, {}, &Ship::id);
    return (at == afloat.begin() ? afloat.back() : *std::prev(at))->id();
  }
  const auto next = std::ranges::upper_bound(afloat, now_watched, {}, &Ship::id);
  return (next == afloat.end() ? afloat.front() : *next)->id();
}

}  // namespace kav
