// A network within the program, for tests and measurements: perfect, and as fast as whoever uses it.
#pragma once

#include <deque>
#include <map>
#include <unordered_map>

#include "engine/net/datagrams.h"

namespace engine {

// Who asks for a port is to be found at ::1, all others have a network of their own. Outlives its sockets.
class LoopNetwork final : public Network {
 public:
  tl::expected<std::unique_ptr<Socket>, std::string> open(std::uint16_t port) override;
  std::unique_ptr<Lookup> look_up(const std::string& host) override;

  // What each host name leads to. One that isn't here leads nowhere; nothing for one that is never found out.
  std::map<std::string, std::optional<std::vector<Ip>>> hosts;

 private:
  friend class LoopSocket;
  static constexpr std::uint16_t FREE_PORTS = 50000;  // and up

  struct Datagram {
    Address from;
    std::vector<std::uint8_t> bytes;
  };

  std::unordered_map<std::uint16_t, std::deque<Datagram>> _arrived;  // by port, for those that are open
  std::uint16_t _next_port = FREE_PORTS;
};

}  // namespace engine
