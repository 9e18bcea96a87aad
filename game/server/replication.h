// Shows every captain of a server the match of his room, and carries his orders into it.
//
// It turns what a match's events tell into events for those whom they concern, and its ships into snapshots, thinned by
// distance. It keeps each captain's session: what he has been told, so that a new connection goes on where the old one
// broke off. Which rooms there are and who sits where is the Lobby's affair.
#pragma once

#include <map>

#include "game/net/server_transport.h"
#include "game/server/counts.h"
#include "game/server/replication_setup.h"
#include "game/server/room.h"

namespace kav {

class RoomFeed;
struct Session;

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
  // The connection that the new one replaces, which is to be dropped; 0: none. Then a captain who was recognised has
  // left meanwhile, and whoever gives him back his seat binds him.
  int joined(int peer, const Arrival& captain);
  void left(int peer);  // nobody has his seat from now on, but it is still his
  void input(int peer, std::span<const std::uint8_t> packet);
  void bad_packet(int peer);

  // --- seats
  // From now on the peer sees this room from this ship and steers it. He is told all that he can't know yet. The seat
  // is his old one, or new.
  void bind(int peer, Room& room, Seat& seat);
  void unbind(int peer);
  void hand_over(Room& room, Seat& seat, SeatState to);
  void watch(int peer, int ship);  // −1: his own
  void heard(int peer);            // any word of his counts as a sign of life
  void away(int peer, std::string_view reason);
  bool is_silent(const Seat& seat) const;  // for so long that no launch waits for him

  const ReplicationCounts& counts() const { return _counts; }

 private:
  Session* find(int peer) const;
  Seat* seat_of(const Session& session) const;
  void take_seat_from(Session& session);
  void forget_old_sessions();

  ServerTransport& _transport;
  const engine::Clock& _clock;
  const ReplicationSetup _setup;
  ReplicationCounts _counts;
  std::map<std::string, std::unique_ptr<Session>, std::less<>> _sessions;  // by token
  std::map<int, Session*> _peers;                                          // who are connected
  std::map<int, std::unique_ptr<RoomFeed>> _feeds;                         // by room
  std::int64_t _tidied_ms = 0;
};

}  // namespace kav
