// The room of a server in which the player is, from the moment that he is told of it until he leaves: it is built, it
// runs, and how that goes is the state in which he is.
#pragma once

#include "engine/clock.h"
#include "game/net/room_messages.h"
#include "game/online/online_status.h"

namespace kav {

class ClientSession;
class Models;
class OnlineMatch;

class OnlineRoom {
 public:
  // The status is told all that there is to show of the match.
  OnlineRoom(const RoomJoined& room, const Models& models, const engine::Clock& clock, ClientSession& session,
             OnlineStatus& status);
  ~OnlineRoom();

  const RoomJoined joined;          // how he was told of it
  LobbyState harbour{.humans = 1};  // as it was told last; at first he knows of himself
  std::string match_uid;            // as his account calls it; "": not known
  bool is_match() const { return joined.kind == RoomKind::MATCH; }

  OnlineMatch* match() const { return _match.get(); }  // null: it is about to be built
  OnlineState run(double dt);                          // TITLE: nobody has looked at the results for long
  void hear(const Results& news);
  void has_new_link() { _status.match.watched = -1; }  // over which the server hears again whom he watches
  void watch(int ship);

 private:
  void build();
  void read_match();
  OnlineState next_state();

  const Models& _models;
  const engine::Clock& _clock;
  ClientSession& _session;
  OnlineStatus& _status;
  std::unique_ptr<OnlineMatch> _match;
  int _frames_to_build;
  OnlineState _state;
  std::int64_t _state_ms;  // since when
};

}  // namespace kav
