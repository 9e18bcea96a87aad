// A captain's program as far as a server sees it: it connects, queues, says that it is ready, and steers. It builds no
// match and looks at nothing.
#pragma once

#include "game/net/client_transport.h"
#include "game/net/input_packet.h"
#include "game/net/room_messages.h"

namespace kav {

class Player final : public ServerLink::User {
 public:
  Player(engine::Network& network, const engine::Clock& clock, std::string_view host, std::uint16_t port,
         std::string name = "")
      : _transport(network, clock, Build(), *this) {
    _transport.connect(host, port, {.name = std::move(name), .want = "br"}, false);
    _transport.send({.kind = Request::Kind::QUEUE, .mode = "br"});
  }

  void connected(const AuthReply& /*reply*/) override {}
  void disconnected(std::string_view why, const AuthReply* /*reply*/) override { fmt::print("lost: {}\n", why); }
  void snapshot(std::span<const std::uint8_t> packet) override {
    bytes += packet.size();
    ++pictures;
    const int seq = packet[1] | packet[2] << 8;
    if (seq >= LATE) _input.snapshot_ack = static_cast<std::uint16_t>(seq - LATE);
  }
  void events(std::span<const std::uint8_t> packet) override { bytes += packet.size(); }
  void news(News what, const engine::Value& value) override {
    if (what == News::ROOM_JOINED) in_harbour = true;
    if (what == News::LAUNCH) {
      const auto room = engine::from_value<RoomJoined>(value);
      launched_with = std::ssize(room.roster);
      _transport.send({.kind = Request::Kind::READY, .room_id = room.room_id});
    }
    if (what == News::RESULTS) table_rows = value["table"].list().size();
  }

  void step(bool sends) {
    _transport.poll();
    if (sends && in_harbour) {
      ++_input.seq;
      ++_input.frame;
      _input.frames = {{{2, 0.1}}, {}, {}, {}, {}, {}};
      std::array<std::uint8_t, wire::InputPacket::LONGEST> paper;
      _transport.send_input(wire::write_input(_input, paper));
    }
    _transport.flush();
  }

  bool in_harbour = false;
  std::ptrdiff_t launched_with = 0;  // captains
  std::size_t table_rows = 0;        // of the last results
  std::size_t bytes = 0;             // of what was shown to him
  int pictures = 0;                  // in which it was

 private:
  static constexpr int LATE = 3;  // snapshots under way when one is confirmed

  ClientTransport _transport;
  wire::InputPacket _input;
};

}  // namespace kav
