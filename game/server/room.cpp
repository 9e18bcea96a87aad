#include "game/server/room.h"

#include "game/server/captain.h"

namespace kav {

bool Seat::is_his() const { return captain->seat == this; }
int Seat::peer() const { return is_his() ? captain->peer : 0; }

std::string Room::label() const {
  return is_harbour ? fmt::format("room {} ({} harbour)", id, word(mode)) : fmt::format("room {}", id);
}

Seat& Room::add_seat(int ship, Captain& captain) {
  return seats[ship].emplace(
      Seat{.ship = ship, .room = this, .captain = captain.shared_from_this(), .order = captains_so_far++});
}

}  // namespace kav
