// What a server has to stand: a hundred captains with the longest names there are, who all have to hear everything to
// the last table, and strangers who want it closed.

#include <arpa/inet.h>
#include <enet/protocol.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <thread>

#include "bench/player.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/net/loop_network.h"
#include "game/server/host.h"
#include "game/server/server.h"

namespace kav {
namespace {

constexpr int SHIPS = 100;
constexpr std::uint16_t PORT = 24600;

// --- to the last table ---------------------------------------------------------------------------------------------

void play_to_the_end(const Models& models) {
  engine::set_log_sink([](auto, auto) {});  // nobody has built the match, which the server complains of
  engine::ManualClock clock;
  engine::LoopNetwork network;
  const auto server = *Server::open(network, clock, models, {PORT, SHIPS, Build(), {.modes = {Mode::BR}}});
  std::vector<std::unique_ptr<Player>> players;
  for (int i = 0; i < SHIPS; ++i) {
    players.push_back(std::make_unique<Player>(network, clock, "::1", PORT, fmt::format("Адмирал Длинн{:02}", i)));
  }
  const auto run = [&](double seconds) {
    for (int step = 0; step < Room::steps(seconds); ++step) {
      clock.advance(STEP);
      for (const auto& player : players) player->step(step % 2 == 0);
      server->pass();
    }
  };
  const auto match = [&]() -> Match& { return *server->lobby().rooms().back()->match; };
  run(30.0);
  for (Ship& ship : match().sim.ships()) match().sim.seats.set_controller(ship, Controller::BOT);
  run(60.0);
  for (int ship = 1; ship < SHIPS; ++ship) {
    Ship& victim = match().sim.ships()[ship];
    if (victim.afloat()) match().sim.referee.eliminate(victim, nullptr, Cause::STORM);
  }
  run(2.0);
  engine::set_log_sink({});
  const auto all = [&](const auto& heard) {
    return std::ranges::count_if(players, [&](const auto& player) { return heard(*player); });
  };
  fmt::print("siege_heard_of_his_berth {} of {}\n", all([](const Player& p) { return p.in_harbour; }), SHIPS);
  fmt::print("siege_heard_of_the_launch {} of {}\n", all([](const Player& p) { return p.launched_with == SHIPS; }),
             SHIPS);
  fmt::print("siege_heard_the_last_table {} of {}\n", all([](const Player& p) { return p.table_rows == SHIPS; }),
             SHIPS);
}

// --- strangers -----------------------------------------------------------------------------------------------------

// A socket of a host of this machine's own network.
class Stranger {
 public:
  explicit Stranger(int host) : _handle(socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0)) {
    const sockaddr_in own = address(host, 0), server = address(1, PORT);
    if (bind(_handle, reinterpret_cast<const sockaddr*>(&own), sizeof own) != 0 ||
        connect(_handle, reinterpret_cast<const sockaddr*>(&server), sizeof server) != 0) {
      fmt::print("a stranger has no socket\n");
    }
  }
  ~Stranger() { close(_handle); }
  Stranger(const Stranger&) = delete;

  void say(std::span<const std::uint8_t> bytes) {
    [[maybe_unused]] const auto n = send(_handle, bytes.data(), bytes.size(), 0);
  }
  std::vector<std::uint8_t> hear() {
    std::vector<std::uint8_t> bytes(2000);
    bytes.resize(static_cast<std::size_t>(std::max<ssize_t>(recv(_handle, bytes.data(), bytes.size(), 0), 0)));
    return bytes;
  }

 private:
  static sockaddr_in address(int host, std::uint16_t port) {
    sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(port)};
    to.sin_addr.s_addr = htonl(0x7F000000u + static_cast<unsigned>(host));
    return to;
  }
  const int _handle;
};

using Ends = std::atomic<bool>;

// So often a second, but no more than this machine can.
template <class Act>
void keep_up(const Ends& ends, int per_second, const Act& act) {
  const engine::SystemClock clock;
  const std::int64_t start = clock.micros();
  for (std::int64_t done = 0; !ends; ++done) {
    act();
    while (!ends && (clock.micros() - start) * per_second / 1'000'000 < done) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }
}

void send_junk(const Ends& ends) {
  Stranger stranger(2);
  engine::Random rng(1);
  keep_up(ends, 16'000, [&] {
    std::array<std::uint8_t, 100> junk;
    for (std::uint8_t& byte : junk) byte = static_cast<std::uint8_t>(rng.real(0.0, 256.0));
    stranger.say(junk);
  });
}

void knock_without_a_pass(const Ends& ends) {
  Stranger stranger(2);
  std::array<std::uint8_t, 60> knock{0x8F, 0xFF};
  keep_up(ends, 100'000, [&] { stranger.say(knock); });
}

// Comes in as everybody does, and then says the same thing all the time.
void repeat(const Ends& ends, Channel channel, std::span<const std::uint8_t> message, int per_second) {
  engine::SystemNetwork network;
  const engine::SystemClock clock;
  engine::Connections link(*network.open(0), clock, {.channels = CHANNELS});
  const auto say = [&](Channel where, std::span<const std::uint8_t> what, engine::Delivery delivery) {
    link.send(1, static_cast<int>(where), what, delivery);
  };
  link.connect({*engine::parse_ip("127.0.0.1"), PORT});
  AuthRequest request{.name = "Flood"};
  request.protocol = PROTOCOL;
  request.build = Build().id;
  bool is_in = false;
  keep_up(ends, per_second, [&] {
    if (is_in) say(channel, message, engine::Delivery::LATEST);
    while (const auto event = link.next()) {
      if (event->kind == engine::Connections::Event::Kind::CONNECTED) {
        link.tune(1, NET.tuning);  // it holds nothing back
        say(Channel::SESSION, write_message({MessageKind::AUTH, 0, engine::to_value(request)}), engine::Delivery::SURE);
      } else if (!is_in && event->kind == engine::Connections::Event::Kind::MESSAGE) {
        say(Channel::SESSION, write_message({MessageKind::COMING}), engine::Delivery::SURE);
        is_in = true;
      }
    }
  });
}

void repeat_requests(const Ends& ends) {
  const engine::Value::List nothing(1000);  // in one datagram
  repeat(ends, Channel::SESSION, write_message({MessageKind::REQUEST, 0, nothing}), 10'000);
}

void repeat_input(const Ends& ends) {
  std::array<std::uint8_t, wire::InputPacket::LONGEST> paper;
  repeat(ends, Channel::INPUT, wire::write_input({}, paper), 50'000);
}

// Asks for a hundred connections a second, as far as a place for it, and never takes one.
void knock(const Ends& ends) {
  std::deque<Stranger> strangers;
  while (!ends) {
    Stranger& stranger = strangers.emplace_back(3);
    ENetProtocolConnect connect{};
    connect.header = {.command = 0x82, .channelID = 0xFF};
    connect.mtu = htonl(1392);
    connect.windowSize = htonl(65536);
    connect.channelCount = htonl(CHANNELS);
    connect.connectID = static_cast<std::uint32_t>(strangers.size());
    std::vector<std::uint8_t> datagram{0x8F, 0xFF, 0, 0};
    datagram.resize(4 + sizeof connect + 8);
    std::memcpy(&datagram[4], &connect, sizeof connect);
    stranger.say(datagram);
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    for (Stranger& waiting : strangers) {
      const std::vector<std::uint8_t> pass = waiting.hear();
      if (pass.size() != 10) continue;
      std::copy(pass.end() - 8, pass.end(), datagram.end() - 8);
      waiting.say(datagram);
    }
    if (strangers.size() > 500) strangers.pop_front();
  }
}

struct Siege {
  std::string_view name;
  void (*strangers)(const Ends& ends);
};
constexpr std::array<Siege, 6> SIEGES{{{"peace", [](const Ends&) {}},
                                       {"junk", send_junk},
                                       {"knocks", knock_without_a_pass},
                                       {"half_connections", knock},
                                       {"requests", repeat_requests},
                                       {"input", repeat_input}}};

// A server in a process of its own, so that it can be told how long that has worked.
class Host {
 public:
  explicit Host(const Models& models) : _process(fork()) {
    if (_process != 0) return;
    engine::SystemNetwork network;
    std::_Exit(run_host({"--kav-modes=br", "--kav-port-br=24600", "--kav-grace=0", "--kav-log=errors"}, models, {},
                        network, engine::SystemClock()));
  }
  ~Host() {
    kill(_process, SIGTERM);
    waitpid(_process, nullptr, 0);
  }
  Host(const Host&) = delete;

  double worked_s() const {
    clockid_t clock = 0;
    timespec time{};
    clock_getcpuclockid(_process, &clock);
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
  }

 private:
  const pid_t _process;
};

// One captain is there all the time, and others come meanwhile.
void be_besieged(const Models& models) {
  const Host host(models);
  std::this_thread::sleep_for(std::chrono::milliseconds(500));
  engine::SystemNetwork network;
  const engine::SystemClock clock;
  Player first(network, clock, "127.0.0.1", PORT);
  for (const Siege& siege : SIEGES) {
    Ends ends = false;
    std::jthread strangers([&] { siege.strangers(ends); });
    std::deque<Player> others;
    constexpr double SECONDS = 6.0;
    const double worked_s = host.worked_s();
    double way_s = 0.0, longest_way_s = 0.0, blind_s = 0.0, longest_blind_s = 0.0;
    const int seen_before = first.pictures;
    const std::int64_t start = clock.micros();
    for (int step = 0; step < Room::steps(SECONDS); ++step) {
      if (step % 60 == 0) {
        others.emplace_back(network, clock, "127.0.0.1", PORT);
        way_s = 0.0;
      }
      if (!others.back().in_harbour) longest_way_s = std::max(longest_way_s, way_s += STEP);
      const int seen = first.pictures;
      first.step(step % 2 == 0);
      blind_s = first.pictures == seen ? blind_s + STEP : 0.0;
      longest_blind_s = std::max(longest_blind_s, blind_s);
      for (Player& captain : others) captain.step(step % 2 == 0);
      std::this_thread::sleep_for(std::chrono::microseconds(std::lround(STEP * 1e6)));
    }
    const double passed_s = clock.ms_since(start) / 1000.0;
    ends = true;
    strangers.join();
    fmt::print("{}_pictures {:.1f} a_second\n", siege.name, (first.pictures - seen_before) / passed_s);
    fmt::print("{}_longest_without_one {:.2f} s\n", siege.name, longest_blind_s);
    fmt::print("{}_longest_way_into_a_harbour {:.1f} s\n", siege.name, longest_way_s);
    fmt::print("{}_server_works {:.1f} % of the time\n", siege.name, 100.0 * (host.worked_s() - worked_s) / passed_s);
  }
}

}  // namespace
}  // namespace kav

int main() {
  const kav::Models models = kav::Models::load(engine::Files()).value();
  kav::play_to_the_end(models);
  kav::be_besieged(models);
}
