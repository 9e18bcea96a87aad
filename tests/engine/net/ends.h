// One end of some connections, with all that has reached it.
#pragma once

#include "engine/net/connections.h"

namespace engine {

struct End {
  End(Network& network, const Clock& clock, std::uint16_t port, const Connections::Limits& limits)
      : connections(network.open(port).value(), clock, limits) {}

  void poll() {
    while (const auto event = connections.next()) {
      if (event->kind == Connections::Event::Kind::CONNECTED) connected.push_back(event->peer);
      if (event->kind == Connections::Event::Kind::GONE) gone.push_back(event->peer);
      if (event->kind != Connections::Event::Kind::MESSAGE) continue;
      messages.emplace_back(event->message.begin(), event->message.end());
    }
  }
  void say(int peer, std::string_view text, Delivery delivery = Delivery::SURE) {
    connections.send(peer, 0, {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}, delivery);
  }

  Connections connections;
  std::vector<int> connected, gone;
  std::vector<std::string> messages;
};

}  // namespace engine
