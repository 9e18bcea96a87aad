// Keeps strangers' datagrams from a server until it is certain that they come from where they say.
//
// Whoever isn't known there yet knocks: he asks for a connection, with a pass behind what he says. One without a pass
// is sent the one for his address and nothing else, and nothing of him is kept. So nobody gets a place, or a long
// answer, under an address that isn't his.
#pragma once

#include "engine/net/datagrams.h"

namespace engine {

class Door {
 public:
  explicit Door(Socket& socket);

  // ENet addresses such datagrams to nobody, since it doesn't know yet which of the other end's peers it is.
  static bool is_knock(std::span<const std::uint8_t> datagram);

  void knock(const Address& at, std::span<const std::uint8_t> datagram);  // again, too, when a pass has come
  // How much of a knock is to be heard: all but the pass if it is right, else nothing.
  std::size_t hear(const Address& sender, std::span<const std::uint8_t> knock);

 private:
  using Pass = std::array<std::uint8_t, 8>;

  Pass pass_for(const Address& sender) const;
  void take(const Address& sender, const Pass& pass);

  Socket& _socket;
  const std::string _secret;         // of which passes are made
  Address _at;                       // where we have knocked last
  std::vector<std::uint8_t> _knock;  // how
  Pass _pass{};                      // that we were sent
};

}  // namespace engine
