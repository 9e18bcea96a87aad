// What a stranger sends to ask for a connection, in no program of ours.
#pragma once

#include <arpa/inet.h>
#include <enet/protocol.h>

#include <cstring>
#include <span>
#include <vector>

namespace engine {

inline std::vector<std::uint8_t> knock(std::span<const std::uint8_t> pass = {}, std::uint32_t connection = 0) {
  constexpr std::size_t HEADER = 4, PASS = 8;
  ENetProtocolConnect connect{};
  connect.header = {.command = ENET_PROTOCOL_COMMAND_CONNECT, .channelID = 0xFF};
  connect.header.command |= ENET_PROTOCOL_COMMAND_FLAG_ACKNOWLEDGE;
  connect.mtu = htonl(1392);
  connect.windowSize = htonl(65536);
  connect.channelCount = htonl(4);
  connect.connectID = connection;
  std::vector<std::uint8_t> datagram{0x8F, 0xFF, 0, 0};
  datagram.resize(HEADER + sizeof connect + PASS);
  std::memcpy(&datagram[HEADER], &connect, sizeof connect);
  std::copy(pass.begin(), pass.end(), datagram.end() - PASS);
  return datagram;
}

// The pass in a server's answer; empty when it is none.
inline std::span<const std::uint8_t> pass_in(std::span<const std::uint8_t> answer) {
  return answer.size() == 10 ? answer.last(8) : answer.first(0);
}

}  // namespace engine
