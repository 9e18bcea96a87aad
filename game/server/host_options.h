// What the command line asks of a server. Unlike a game, it refuses what it doesn't understand: nobody may be there to
// see what it does instead.
#pragma once

#include <map>
#include <tl/expected.hpp>

#include "engine/log.h"
#include "game/net/net_config.h"
#include "game/rules/words.h"
#include "game/server/lobby.h"

namespace kav {

struct HostOptions {
  bool help = false;
  std::vector<Mode> modes{Mode::QUICK, Mode::BR};
  std::uint16_t port = NET.port, port_br = NET.port_br;  // may be the same
  int seats = NET.max_clients;                           // on each port
  LobbySetup lobby;                                      // what all ports have in common
  std::optional<std::uint64_t> seed;                     // none: another one each time
  double grace_s = 60.0;                                 // that matches have when the server is told to end
  engine::LogLevel log = engine::LogLevel::NEWS;
  std::filesystem::path input_logs;  // as in ReplicationSetup
  std::string account_key;           // file; "": there are no accounts

  std::map<std::uint16_t, std::vector<Mode>> ports() const;
  // Of a port, with a secret of its own.
  LobbySetup lobby_of(const std::vector<Mode>& its_modes, std::uint64_t its_seed) const;
};

// The arguments after the program's name. Or what is wrong with them.
tl::expected<HostOptions, std::string> parse_host_args(const std::vector<std::string_view>& args);
std::string host_help();

}  // namespace kav
