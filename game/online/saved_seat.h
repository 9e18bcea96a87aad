// The place on a server that is kept for a captain, so that he comes back to his ship even with a program that has been
// started anew.
#pragma once

#include "engine/clock.h"
#include "game/net/room_messages.h"
#include "game/online/server_address.h"

namespace kav {

struct SavedSeat {
  std::string host;
  std::uint16_t port = 0;
  int room = -1;
  RoomKind kind = RoomKind::HARBOR;
  Mode mode = Mode::QUICK;
  std::string token;    // of his session: whoever has it has the ship
  double expiry = 0.0;  // unix seconds
  double written = 0.0;
};
constexpr void fields(auto& io, Either<SavedSeat> auto& seat) {
  io("host", seat.host);
  io("port", seat.port);
  io("room", seat.room);
  io("kind", seat.kind, ROOM_KIND_WORDS);
  io("mode", seat.mode, MODE_WORDS);
  io("token", seat.token);
  io("expiry", seat.expiry);
  io("written", seat.written);
}

// Keeps it in a file that only its owner can read. Without a path it is kept for this run.
class SeatKeeper {
 public:
  SeatKeeper(std::string path, const engine::Clock& clock, bool may_come_back = true);

  void keep(SavedSeat seat);  // for as long as a match of its mode can last
  void renew();               // from now on
  void forget();
  const SavedSeat* seat() const;                                // null: there is none to which he can come back
  const SavedSeat* ship() const;                                // in a match that may still be on
  const SavedSeat* seat_at(const ServerAddress& server) const;  // also in a harbour, which may have sailed with him

 private:
  void write();

  const std::string _path;
  const engine::Clock& _clock;
  const bool _may_come_back;
  std::optional<SavedSeat> _seat;
};

}  // namespace kav
