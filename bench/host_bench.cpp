// How many matches one program can host: fifty battle royales at once on two ports, all hundred captains of each
// connected over a network within the program, with time for a pass of 33 ms.

#include "bench/measure.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/net/loop_network.h"
#include "game/net/client_transport.h"
#include "game/net/input_packet.h"
#include "game/server/server.h"

namespace kav {
namespace {

constexpr int MATCHES = 50, SHIPS = 100, PORTS = 2;
constexpr int LATE = 3;  // snapshots under way when one is confirmed

class Player final : public ServerLink::User {
 public:
  Player(engine::Network& network, const engine::Clock& clock, std::uint16_t port)
      : _transport(network, clock, Build(), *this) {
    _transport.connect("::1", port, {.want = "br"}, false);
    _transport.send({.kind = Request::Kind::QUEUE, .mode = "br"});
  }

  void connected(const AuthReply& /*reply*/) override {}
  void disconnected(std::string_view why, const AuthReply* /*reply*/) override { fmt::print("lost: {}\n", why); }
  void snapshot(std::span<const std::uint8_t> packet) override {
    const int seq = packet[1] | packet[2] << 8;
    if (seq >= LATE) _input.snapshot_ack = static_cast<std::uint16_t>(seq - LATE);
  }
  void events(std::span<const std::uint8_t> /*packet*/) override {}
  void control(Control news, const engine::Value& value) override {
    if (news == Control::ROOM_JOINED) in_harbour = true;
    if (news != Control::LAUNCH) return;
    const int room = engine::from_value<RoomJoined>(value).room_id;
    _transport.send({.kind = Request::Kind::READY, .room_id = room});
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

 private:
  ClientTransport _transport;
  wire::InputPacket _input;
};

class Sea {
 public:
  explicit Sea(const Models& models) {
    const LobbySetup lobby{.modes = {Mode::BR}, .max_matches = MATCHES};
    for (int i = 0; i < PORTS; ++i) {
      _servers.push_back(*Server::open(
          _network, _clock, models, {static_cast<std::uint16_t>(24600 + i), MATCHES * SHIPS / PORTS, Build(), lobby}));
    }
  }

  void fill() {
    for (int match = 0; match < MATCHES; ++match) {
      const std::uint16_t port = _servers[match % PORTS]->port();
      for (int i = 0; i < SHIPS; ++i) _players.push_back(std::make_unique<Player>(_network, _clock, port));
      while (!_players.back()->in_harbour) pass();
    }
  }
  int playing() const {
    int count = 0;
    for (const auto& server : _servers) {
      count += static_cast<int>(std::ranges::count(server->lobby().rooms(), Room::State::PLAYING, &Room::state));
    }
    return count;
  }
  // The milliseconds that the servers worked.
  double pass() {
    _clock.advance(STEP);
    ++_step;
    for (std::size_t i = 0; i < _players.size(); ++i) _players[i]->step((_step + i) % 2 == 0);
    const double start = processor_ms();
    for (const auto& server : _servers) server->pass();
    return processor_ms() - start;
  }

 private:
  engine::ManualClock _clock;
  engine::LoopNetwork _network;
  std::vector<std::unique_ptr<Server>> _servers;
  std::vector<std::unique_ptr<Player>> _players;
  std::size_t _step = 0;
};

void run(const Models& models) {
  engine::set_log_sink([](auto, auto) {});  // the players haven't built their worlds, which each match complains of
  Sea sea(models);
  sea.fill();
  double longest_launch = 0.0;
  while (sea.playing() < MATCHES) longest_launch = std::max(longest_launch, sea.pass());
  constexpr int PASSES = 300;
  double total = 0.0, longest = 0.0;
  for (int i = 0; i < PASSES; ++i) {
    const double ms = sea.pass();
    total += ms;
    longest = std::max(longest, ms);
  }
  fmt::print("host_pass_of_{}_matches {:.3g} ms\n", MATCHES, total / PASSES);
  fmt::print("host_longest_pass {:.3g} ms\n", longest);
  fmt::print("host_longest_pass_with_launches {:.3g} ms\n", longest_launch);
}

}  // namespace
}  // namespace kav

int main() { kav::run(kav::Models::load(engine::Files()).value()); }
