// What it costs a server to have a hundred captains in one battle royale: the processor's time beside the match's own,
// and the bytes that each of them is sent.
//
// Bots sail their ships, so that it is a match like any other; the network is within the program.

#include "bench/allocations.h"
#include "bench/measure.h"
#include "bench/player.h"
#include "engine/net/loop_network.h"
#include "game/server/replication.h"

namespace kav {
namespace {

constexpr int SHIPS = 100;
constexpr std::uint16_t PORT = 24600;
constexpr int FULL_STEPS = 60 * 30;  // in which all are afloat

std::unique_ptr<Match> new_match(const Models& models) {
  return std::make_unique<Match>(MatchSetup{.mode = Mode::BR, .seed = 7, .ships = SHIPS, .role = Role::SERVER}, models);
}

// A captain has the ship, and yet a bot sails it.
void man(Match& match, Ship& ship) {
  match.sim.seats.set_human(ship, true);
  match.sim.seats.set_controller(ship, Controller::BOT);
}

class Host final : public ServerTransport::Users {
 public:
  explicit Host(const Models& models) : room(1, false, Mode::BR, new_match(models)) {
    room.state = Room::State::PLAYING;
    replication.attach(room);
  }

  Rejoin recognise(const std::string& /*token*/) const override { return Rejoin::NONE; }
  std::vector<RoomInfo> rooms() override { return {}; }
  void joined(int peer, const AuthRequest& request, bool /*is_back*/) override {
    auto captain = std::make_shared<Captain>(request);
    Ship& ship = room.match->sim.ships()[room.captains_so_far];
    replication.joined(*captain, peer, request);
    replication.bind(*captain, room.add_seat(ship.id(), *captain));
    man(*room.match, ship);
    captains[peer] = std::move(captain);
  }
  void left(int peer) override { replication.left(*captains.at(peer)); }
  void input(int peer, std::span<const std::uint8_t> packet) override { replication.input(*captains.at(peer), packet); }
  void bad_packet(int /*peer*/) override {}
  void request(int /*peer*/, const Request& /*request*/) override {}

  engine::ManualClock clock;
  engine::LoopNetwork network;
  std::unique_ptr<ServerTransport> transport{*ServerTransport::open(network, clock, {PORT, SHIPS, Build()}, *this)};
  Replication replication{*transport, clock};
  Room room;
  std::map<int, std::shared_ptr<Captain>> captains;  // by peer
};

long told_allocations = 0;  // while captains are told

// Milliseconds of the server's work.
struct Pass {
  double all, step;  // with the packets that come and go, and without
};
Pass pass(Host& host) {
  host.clock.advance(STEP);
  const double start = processor_ms();
  host.transport->poll();
  const double heard = processor_ms();
  host.replication.before_step(host.room);
  ++host.room.step;
  host.room.match->step();
  const long before = allocations;
  host.replication.after_step(host.room);
  told_allocations += allocations - before;
  const double told = processor_ms();
  host.transport->flush();
  return {processor_ms() - start, told - heard};
}

// The same match with nobody to tell of it. It is stepped in turns with the other, so that both find the processor's
// memory as the players left it, and a machine that is busy slows both.
class Alone {
 public:
  explicit Alone(const Models& models) : _match(new_match(models)) {
    for (Ship& ship : _match->sim.ships()) man(*_match, ship);
    _match->storm.start();
  }
  double step() {  // milliseconds
    const double start = processor_ms();
    _match->step();
    return processor_ms() - start;
  }

 private:
  const std::unique_ptr<Match> _match;
};

// Of a step, from pairs of them: in every other one captains' input comes.
double median(const std::vector<double>& steps) {
  std::vector<double> of;
  for (std::size_t i = 1; i < steps.size(); i += 2) of.push_back((steps[i - 1] + steps[i]) / 2.0);
  const auto middle = of.begin() + std::ssize(of) / 2;
  std::ranges::nth_element(of, middle);
  return *middle;
}

void print(std::string_view name, double value, std::string_view unit) {
  fmt::print("server_{} {:.3g} {}\n", name, value, unit);
}

void run(const Models& models) {
  Host host(models);
  std::vector<std::unique_ptr<Player>> players;
  for (int i = 0; i < SHIPS; ++i) players.push_back(std::make_unique<Player>(host.network, host.clock, "::1", PORT));
  const auto play = [&](bool with_input) {
    for (const auto& player : players) player->step(with_input);
  };
  while (host.captains.size() < SHIPS) {
    host.clock.advance(STEP);
    play(false);
    host.transport->poll();
    host.transport->flush();
  }

  for (const auto& player : players) player->in_harbour = true;  // here all are at sea from the first

  host.room.match->storm.start();
  Alone alone(models);
  std::vector<double> passes_ms, steps_ms, steps_alone_ms;  // while all are afloat
  double bytes = 0.0, bytes_while_full = 0.0;
  std::size_t most = 0;
  while (!host.room.match->sim.referee.match_over()) {
    const Pass took = pass(host);
    play(host.room.step % 2 == 0);
    if (host.room.step <= FULL_STEPS) {
      passes_ms.push_back(took.all);
      steps_ms.push_back(took.step);
      steps_alone_ms.push_back(alone.step());
    }
    if (host.room.step % 30 != 0) continue;
    for (const auto& player : players) {
      most = std::max(most, player->bytes);
      bytes += static_cast<double>(std::exchange(player->bytes, 0));
    }
    if (host.room.step == FULL_STEPS) {
      bytes_while_full = bytes;
      told_allocations = 0;
    }
  }
  const double alone_ms = median(steps_alone_ms), step_ms = median(steps_ms);
  print("step_of_match_alone", alone_ms * 1000.0, "us");
  print("step", step_ms * 1000.0, "us");
  print("step_in_steps_of_match_alone", step_ms / alone_ms, "steps");
  print("pass_in_steps_of_match_alone", median(passes_ms) / alone_ms, "steps");
  print("down_mean", bytes / SHIPS / (host.room.step / 30), "bytes/s");
  print("down_mean_of_first_minute", bytes_while_full / SHIPS / (FULL_STEPS / 30), "bytes/s");
  print("down_most", static_cast<double>(most), "bytes/s");
  print("allocations_after_first_minute", static_cast<double>(told_allocations), "allocations");
}

}  // namespace
}  // namespace kav

int main() { kav::run(kav::Models::load(engine::Files()).value()); }
