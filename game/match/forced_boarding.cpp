#include "game/match/forced_boarding.h"

#include "engine/log.h"

namespace kav {
namespace {

constexpr double GAP_M = 8.0;  // between the two hulls

}  // namespace

void force_boarding(Match& match) {
  Sim& sim = match.sim;
  Ship& player = *sim.player();
  Ship* other = nullptr;
  double nearest = engine::INF;
  for (Ship* ship : sim.alive_ships()) {
    const double distance = engine::distance(ship->pos2(), player.pos2());
    if (ship == &player || distance >= nearest) continue;
    other = ship;
    nearest = distance;
  }
  if (!other || !player.afloat()) return;

  const std::array players_arms{Items::make(ItemType::CREWMATE, 1), Items::make(ItemType::RIFLE, 2),
                                Items::make(ItemType::CREW_ARMOR, 3)};
  const std::array others_arms{Items::make(ItemType::CREWMATE, 0), Items::make(ItemType::REVOLVER, 1)};
  sim.give_items(player, players_arms, Source::DEBUG);
  sim.give_items(*other, others_arms, Source::DEBUG);

  const auto away = static_cast<float>(player.radius() + other->radius() + GAP_M);
  other->teleport(player.pos2() + player.port_beam() * away, player.yaw());
  match.step();
  match.boarding.start(player, *other);
  engine::log("[kav] forced boarding: {} vs {} ({:.0f} m apart before)", player.state.name, other->state.name, nearest);
}

}  // namespace kav
