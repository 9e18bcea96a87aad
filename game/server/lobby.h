// The rooms of a server: harbours in which captains gather, the matches to which they sail from there, and who sits in
// which.
//
// One harbour a mode is open at any time. Ten seconds before it sails it is locked, and the next one opens.
#pragma once

#include <map>

#include "game/server/replication.h"

namespace kav {

struct LobbySetup {
  std::vector<Mode> modes{Mode::QUICK, Mode::BR};  // a harbour each; the first also for whoever asks for none of them
  int max_matches = 4;
  std::uint64_t seed = 0;  // the rooms' seeds follow from it
  bool lan = false;        // the first captain of a harbour may sail at once
};

class Lobby {
 public:
  Lobby(const LobbySetup& setup, const Models& models, ServerTransport& transport, Replication& replication,
        const engine::Clock& clock);
  ~Lobby();

  void build_rooms();  // that are asked for, and frees those that are over: before a pass
  const std::map<int, std::unique_ptr<Room>>& rooms() const { return _rooms; }
  void step(Room& room);
  void run_timers();                  // after a pass
  void close(std::string_view text);  // tells every captain that the server ends

  std::vector<RoomInfo> infos() const;  // harbours first

  void joined(int peer, const Captain& captain);  // new here
  // He takes his old seat again; false: it is no longer his.
  bool rejoined(int peer, const Captain& captain);
  void replaced(int old_peer, int peer);  // by another connection of the same captain
  void left(int peer);
  void request(int peer, const Request& request);

 private:
  std::map<int, std::unique_ptr<Room>> _rooms;  // by id
};

}  // namespace kav
