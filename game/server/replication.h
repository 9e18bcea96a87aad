// Shows every captain of a server the match of his room, and carries his orders into it.
//
// It turns what a match's events tell into events for those whom they concern, and its ships into snapshots, thinned by
// distance. A captain's session keeps what he has been told, so that a new connection goes on where the old one broke
// off. Which rooms there are and who sits where is the Lobby's affair.
#pragma once

#include <map>

#include "game/net/server_transport.h"
#include "game/server/captain.h"
#include "game/server/counts.h"
#include "game/server/replication_setup.h"

namespace kav {

class RoomFeed;

class Replication {
 public:
  Replication(ServerTransport& transport, const engine::Clock& clock, ReplicationSetup setup = {});
  ~Replication();

  // --- rooms: from the first step to the last
  void attach(Room& room);
  void detach(Room& room);       // its captains are nowhere then
  void before_step(Room& room);  // gives their newest helm and actions to the ships
  void after_step(Room& room);   // tells what happened, and looks after ships whose captains are silent

  // --- connections
  void joined(Captain& captain, int peer, const AuthRequest& request);  // in place of his old connection, if he has one
  void left(Captain& captain);                                          // nobody has his seat now, but it is still his
  void input(Captain& captain, std::span<const std::uint8_t> packet);
  void bad_packet(Captain& captain);

  // --- seats
  // From now on this seat is his: he sees its room from there and steers its ship. He is told all that he can't know
  // yet.
  void bind(Captain& captain, Seat& seat);
  void unbind(Captain& captain);  // he has no seat any more
  void hand_over(Seat& seat, SeatState to);
  void heard(Captain& captain);  // any word of his counts as a sign of life
  void away(Captain& captain, std::string_view reason);
  // For how long he has been so silent that no launch waits for him; 0: it does.
  std::int64_t silent_ms(const Seat& seat) const;
  bool is_silent(const Seat& seat) const { return silent_ms(seat) > 0; }

  const ReplicationCounts& counts() const { return _counts; }

 private:
  RoomFeed& feed_of(const Seat& seat);
  void close_view(Captain& captain);

  ServerTransport& _transport;
  const engine::Clock& _clock;
  const ReplicationSetup _setup;
  ReplicationCounts _counts;
  std::map<int, std::unique_ptr<RoomFeed>> _feeds;  // by room
};

}  // namespace kav
