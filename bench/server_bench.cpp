// What it costs a server to have a hundred captains in one battle royale: the processor's time beside the match's own,
// and the bytes that each of them is sent.
//
// Bots sail their ships, so that it is a match like any other; the network is within the program.

#include "bench/allocations.h"
#include "bench/measure.h"
#include "engine/net/loop_network.h"
#include "game/net/client_transport.h"
#include "game/net/input_packet.h"
#include "game/server/replication.h"

namespace kav {
namespace {

constexpr int SHIPS = 100;
constexpr std::uint16_t PORT = 24600;
constexpr int WARM_STEPS = 60 * 30;  // after which nothing should need new memory
constexpr int LATE = 3;              // snapshots under way when one is confirmed

class Player final : public ServerLink::User {
 public:
  Player(engine::Network& network, const engine::Clock& clock) : transport(network, clock, Build(), *this) {
    transport.connect("::1", PORT, {}, false);
  }

  void connected(const AuthReply& /*reply*/) override {}
  void disconnected(std::string_view why, const AuthReply* /*reply*/) override { fmt::print("lost: {}\n", why); }
  void snapshot(std::span<const std::uint8_t> packet) override {
    bytes += packet.size();
    const int seq = packet[1] | packet[2] << 8;
    if (seq >= LATE) _input.snapshot_ack = static_cast<std::uint16_t>(seq - LATE);
  }
  void events(std::span<const std::uint8_t> packet) override { bytes += packet.size(); }
  void control(Control /*news*/, const engine::Value& /*value*/) override {}

  void send_input() {
    ++_input.seq;
    ++_input.frame;
    _input.frames = {{}, {}, {}, {}, {}, {}};
    std::array<std::uint8_t, wire::InputPacket::LONGEST> paper;
    transport.send_input(wire::write_input(_input, paper));
  }

  ClientTransport transport;
  std::size_t bytes = 0;  // in this second

 private:
  wire::InputPacket _input;
};

class Host final : public ServerTransport::Users {
 public:
  explicit Host(const Models& models)
      : room(1, false, Mode::BR,
             std::make_unique<Match>(MatchSetup{.mode = Mode::BR, .seed = 7, .ships = SHIPS, .role = Role::SERVER},
                                     models)) {
    room.state = Room::State::PLAYING;
    replication.attach(room);
  }

  Rejoin recognise(const std::string& /*token*/) override { return {}; }
  std::vector<RoomInfo> rooms() override { return {}; }
  void joined(int peer, const Captain& captain) override {
    replication.joined(peer, captain);
    Seat& seat = room.seats[captains].emplace(Seat{.ship = captains});
    replication.bind(peer, room, seat);
    room.match->sim.seats.set_controller(room.match->sim.ships()[captains], Controller::BOT);
    ++captains;
  }
  void left(int peer) override { replication.left(peer); }
  void input(int peer, std::span<const std::uint8_t> packet) override { replication.input(peer, packet); }
  void bad_packet(int /*peer*/) override {}
  void request(int /*peer*/, const Request& /*request*/) override {}

  engine::ManualClock clock;
  engine::LoopNetwork network;
  std::unique_ptr<ServerTransport> transport{*ServerTransport::open(network, clock, {PORT, SHIPS, Build()}, *this)};
  Replication replication{*transport, clock};
  Room room;
  int captains = 0;
};

struct Costs {
  double all_ms = 0.0, match_ms = 0.0, transport_ms = 0.0;
  long allocations = 0;
};

void pass(Host& host, Costs& costs) {
  host.clock.advance(STEP);
  const double start = processor_ms();
  host.transport->poll();
  const double polled = processor_ms();
  const long before = allocations;
  host.replication.before_step(host.room);
  ++host.room.step;
  const double ordered = processor_ms();
  host.room.match->step();
  const double stepped = processor_ms();
  host.replication.after_step(host.room);
  if (host.room.step > WARM_STEPS) costs.allocations += allocations - before;
  const double told = processor_ms();
  host.transport->flush();
  const double end = processor_ms();
  costs.all_ms += end - start;
  costs.match_ms += stepped - ordered;
  costs.transport_ms += polled - start + end - told;
}

void run(const Models& models) {
  Host host(models);
  std::vector<std::unique_ptr<Player>> players;
  for (int i = 0; i < SHIPS; ++i) players.push_back(std::make_unique<Player>(host.network, host.clock));
  const auto play = [&](bool with_input) {
    for (const auto& player : players) {
      player->transport.poll();
      if (with_input) player->send_input();
      player->transport.flush();
    }
  };
  while (host.captains < SHIPS) {
    host.clock.advance(STEP);
    play(false);
    host.transport->poll();
    host.transport->flush();
  }

  host.room.match->storm.start();
  Costs costs, full;  // of the whole match, and while all are afloat
  double total = 0.0;
  std::size_t most = 0;
  while (!host.room.match->sim.referee.match_over()) {
    pass(host, costs);
    play(host.room.step % 2 == 0);
    if (host.room.step == WARM_STEPS) full = costs;
    if (host.room.step % 30 != 0) continue;
    for (const auto& player : players) {
      most = std::max(most, player->bytes);
      total += static_cast<double>(std::exchange(player->bytes, 0));
    }
  }
  const auto print = [](std::string_view name, double value, std::string_view unit) {
    fmt::print("server_{} {:.3g} {}\n", name, value, unit);
  };
  const auto print_costs = [&](std::string_view when, const Costs& of, int steps) {
    print(fmt::format("step{}", when), of.all_ms * 1000.0 / steps, "us");
    print(fmt::format("step_of_match{}", when), of.match_ms * 1000.0 / steps, "us");
    print(fmt::format("step_of_transport{}", when), of.transport_ms * 1000.0 / steps, "us");
    print(fmt::format("step_in_steps_of_match{}", when), of.all_ms / of.match_ms, "steps");
  };
  print_costs("", costs, host.room.step);
  print_costs("_of_first_minute", full, WARM_STEPS);
  print("down_mean", total / SHIPS / (host.room.step / 30), "bytes/s");
  print("down_most", static_cast<double>(most), "bytes/s");
  print("allocations", static_cast<double>(costs.allocations), "allocations");
  const ReplicationCounts& counts = host.replication.counts();
  print("snapshot", static_cast<double>(counts.snapshot_bytes) / static_cast<double>(counts.snapshots), "bytes");
  print("events", static_cast<double>(counts.event_bytes) / total * 100.0, "% of all bytes");
}

}  // namespace
}  // namespace kav

int main() { kav::run(kav::Models::load(engine::Files()).value()); }
