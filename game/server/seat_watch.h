// Looks after the ships of a room whose captains are silent: for a moment they go on as they went, then a caretaker
// sails them. A captain who comes back gets his ship, and hears what has become of it.
#pragma once

#include "engine/clock.h"
#include "game/net/server_transport.h"
#include "game/server/room.h"

namespace kav {

// Who has the helm next.
SeatState next_state(const Seat& seat, std::int64_t now_ms, bool afloat, bool is_harbour);

class SeatWatch : public engine::Listener {
 public:
  SeatWatch(Room& room, ServerTransport& transport, const engine::Clock& clock);

  void step();               // in every step of the room
  void is_back(Seat& seat);  // its captain steers
  void hand_over(Seat& seat, SeatState to);

 private:
  bool judges() const;
  AwayMark mark(const Seat& seat) const;
  void report(Seat& seat);

  Room& _room;
  ServerTransport& _transport;
  const engine::Clock& _clock;
};

}  // namespace kav
