// What a player's program remembers of online play from one run to the next, and the server that it goes to.
#pragma once

#include "game/net/net_config.h"
#include "game/online/server_address.h"
#include "game/rules/words.h"

namespace kav {

// Servers that a run was given.
struct GivenServers {
  std::string option, environment;       // "": none
  std::optional<std::uint16_t> port_br;  // of the option's server, when battle royales have one of their own
  std::optional<ServerAddress> build;    // the game's own
  std::string region = "Online";         // where that one stands, in words for players
};

struct ServerChoice {
  enum class From { OPTION, ENVIRONMENT, PLAYER, BUILD, DEFAULT } from = From::DEFAULT;
  std::string text;
  tl::expected<ServerAddress, std::string> address;
};

struct RememberedOnline {
  std::string name;  // "": he has played under none yet
  Mode mode = Mode::BR;
  std::uint16_t port = NET.port;    // for it, where he was last
  std::vector<std::string> recent;  // other servers that he has typed and played on, the last one first
  std::string server;               // that he has chosen instead of the game's own; or ""
};

class OnlinePrefs {
 public:
  OnlinePrefs(std::string path, GivenServers given);  // without a path nothing outlives the run

  const RememberedOnline& remembered() const { return _remembered; }
  ServerChoice server() const;
  const std::string& region() const { return _given.region; }

  // From now on. "" is the game's own. The error is a sentence for whoever has typed it.
  tl::expected<void, std::string> choose_server(std::string_view address);
  void joined(const std::string& name, Mode mode);  // on server()

 private:
  void save() const;

  const std::string _path;
  const GivenServers _given;
  RememberedOnline _remembered;
  bool _is_last_word = false;  // what he has typed in this run: another server than the one that it was given
};

}  // namespace kav
