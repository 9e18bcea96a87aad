// What the command line asks of a server. Unlike a game, it refuses what it doesn't understand: nobody may be there to
// see what it does instead.
#pragma once

#include "engine/log.h"
#include "game/server/lobby.h"

namespace kav {

struct HostOptions {
  bool help = false;
  std::uint16_t port, port_br;        // of quick matches and of battle royales; may be the same
  int seats;                          // connections of a port
  std::optional<std::uint64_t> seed;  // none: another one each time
  double grace_s = 60.0;              // that matches have when the server is told to end
  engine::LogLevel log = engine::LogLevel::NEWS;
  LobbySetup lobby;
  ReplicationSetup replication;

  HostOptions();
};

// The arguments after the program's name. Or what is wrong with them.
tl::expected<HostOptions, std::string> parse_host_args(const std::vector<std::string_view>& args);
std::string host_help();

}  // namespace kav
