// How many matches one program can host: fifty battle royales at once on two ports, all hundred captains of each
// connected over a network within the program, with time for a pass of 33 ms.

#include "bench/measure.h"
#include "bench/player.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/net/loop_network.h"
#include "game/server/server.h"

namespace kav {
namespace {

constexpr int MATCHES = 50, SHIPS = 100, PORTS = 2;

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
      for (int i = 0; i < SHIPS; ++i) _players.push_back(std::make_unique<Player>(_network, _clock, "::1", port));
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
