// A server with one room and no lobby, and captains who are connected to it: the whole way from a key to the match and
// from the match to the eye, on a clock that a test turns.
#pragma once

#include <gtest/gtest.h>

#include <deque>

#include "engine/net/loop_network.h"
#include "game/net/client_transport.h"
#include "game/net/event_batch.h"
#include "game/net/input_packet.h"
#include "game/net/snapshot_book.h"
#include "game/server/replication.h"
#include "tests/game/naval/sea.h"
#include "tests/game/world/maps.h"

namespace kav {

// A captain's program: keeps what it is shown and told, and sends his helm in every other step.
struct Player final : ServerLink::User {
  Player(engine::Network& network, const engine::Clock& clock, int ships)
      : transport(network, clock, Build(), *this), book(ships) {}

  void connected(const AuthReply& reply) override {
    token = reply.token;
    is_in = true;
  }
  void disconnected(std::string_view why, const AuthReply* /*reply*/) override {
    ended = why;
    is_in = false;
  }
  void snapshot(std::span<const std::uint8_t> packet) override {
    const auto read = book.read(packet);
    ASSERT_TRUE(read) << read.error().field;
    shown = **read;
    input.snapshot_ack = shown.header.seq;
    ++snapshots;
    bytes += packet.size();
  }
  void events(std::span<const std::uint8_t> packet) override {
    const auto batch = wire::read_batch(packet);
    ASSERT_TRUE(batch) << batch.error();
    bytes += packet.size();
    for (const wire::NetEvent& event : batch->events) {
      if (event.seq <= input.event_ack) continue;
      EXPECT_EQ(event.seq, input.event_ack + 1);
      input.event_ack = event.seq;
      told.push_back(event);
    }
  }
  void control(Control news, const engine::Value& value) override { controls.emplace_back(news, value); }

  void send_input() {
    ++input.seq;
    ++input.frame;
    input.frames = {helm};
    std::array<std::uint8_t, wire::InputPacket::LONGEST> paper;
    transport.send_input(wire::write_input(input, paper));
    input.actions.clear();
  }
  void order(wire::Action action) {
    action.seq = ++last_action;
    input.actions.push_back(action);
  }

  // All that he has been told of one kind, oldest first.
  template <class Event>
  std::vector<Event> all() const {
    std::vector<Event> found;
    for (const wire::NetEvent& event : told) {
      if (const Event* const one = std::get_if<Event>(&event.event)) found.push_back(*one);
    }
    return found;
  }

  ClientTransport transport;
  wire::SnapshotBook book;
  wire::Snapshot shown;
  std::vector<wire::NetEvent> told;
  std::vector<std::pair<Control, engine::Value>> controls;
  std::string token, ended;
  wire::InputPacket input;
  wire::HelmFrame helm;
  std::uint8_t last_action = 0;
  bool is_in = false, is_silent = false;
  int snapshots = 0;
  std::size_t bytes = 0;
};

class SmallServer : public ServerTransport::Users {
 public:
  static constexpr std::uint16_t PORT = 24600;

  explicit SmallServer(std::unique_ptr<Match> match, bool is_harbour = false)
      : room(7, is_harbour, Mode::QUICK, std::move(match)) {
    if (!is_harbour) room.state = Room::State::PLAYING;
    replication.attach(room);
  }
  // Ships without bots on a sea without islands, in a row that leads away from the first.
  static std::unique_ptr<Match> row(int ships, double apart, Mode mode = Mode::QUICK) {
    auto match = std::make_unique<Match>(MatchSetup{.mode = mode, .seed = 3, .ships = ships, .role = Role::SERVER},
                                         no_models(), World(map_with(mode, {})));
    match->bots.reset();
    for (Ship& ship : match->sim.ships()) ship.teleport({static_cast<float>(ship.id() * apart), 0.0f}, 0.0);
    return match;
  }

  // A new captain gets the next ship.
  Player& join(const AuthRequest& request = {}) {
    Player& player = players.emplace_back(network, clock, room.cap());
    player.transport.connect("::1", PORT, request, false);
    run(0.2);
    return player;
  }
  void run(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) pass();
  }
  void pass() {
    clock.advance(STEP);
    for (Player& player : players) {
      player.transport.poll();
      if (player.is_in && !player.is_silent && room.step % 2 == 0) player.send_input();
      player.transport.flush();
    }
    transport->poll();
    replication.before_step(room);
    ++room.step;
    if (room.runs()) room.match->step();
    replication.after_step(room);
    transport->flush();
  }

  Ship& ship(int id) { return room.match->sim.ships()[id]; }
  Seat& seat(int id) { return *room.seats[id]; }

  engine::ManualClock clock;
  engine::LoopNetwork network;
  std::unique_ptr<ServerTransport> transport{*ServerTransport::open(network, clock, {PORT, 128, Build()}, *this)};
  Replication replication{*transport, clock};
  Room room;
  std::deque<Player> players;

 protected:
  Rejoin recognise(const std::string& token) override {
    for (const Seat& seat : room.captains()) {
      if (seat.token == token) return {seat.peer != 0 ? Rejoin::How::PEER : Rejoin::How::SEAT, room.id, seat.ship};
    }
    return {};
  }
  std::vector<RoomInfo> rooms() override { return {}; }
  void joined(int peer, const Arrival& captain) override {
    if (const int old = replication.joined(peer, captain)) transport->drop(old);
    Seat* seat = room.seat_of(captain.rejoin.ship);
    if (!seat) seat = &room.seats[_next].emplace(Seat{.ship = _next}), ++_next;
    replication.bind(peer, room, *seat);
  }
  void left(int peer) override { replication.left(peer); }
  void input(int peer, std::span<const std::uint8_t> packet) override { replication.input(peer, packet); }
  void bad_packet(int peer) override { replication.bad_packet(peer); }
  void request(int /*peer*/, const Request& /*request*/) override {}

 private:
  int _next = 0;
};

}  // namespace kav
