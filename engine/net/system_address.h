// An Address as the machine's own calls want it. For the files that talk to its sockets.
#pragma once

#include <netinet/in.h>
#include <sys/socket.h>

#include "engine/net/datagrams.h"

namespace engine {

struct SystemAddress {
  sockaddr_storage storage{};
  socklen_t size = sizeof(sockaddr_storage);

  sockaddr* get() { return reinterpret_cast<sockaddr*>(&storage); }
};

SystemAddress to_system(const Address& address, int family);  // AF_INET only for what is_v4()
Address from_system(const SystemAddress& from);

}  // namespace engine
