// A server with one room and no lobby, and captains who see it as their programs do, but for the pictures; on a network
// as bad as one likes and a clock that the test turns.
#pragma once

#include <gtest/gtest.h>

#include <deque>

#include "engine/net/conditions.h"
#include "engine/net/loop_network.h"
#include "game/net/client_transport.h"
#include "game/online/online_match.h"
#include "game/server/replication.h"

namespace kav {

struct OnlinePlayer : engine::Listener {
  OnlinePlayer(engine::Network& network, const engine::Clock& clock, const Models& models)
      : session(clock), transport(network, clock, Build(), session) {
    session.room_joined.connect(*this, [&](const RoomJoined& room) {
      if (!online) online = std::make_unique<OnlineMatch>(room, models, session);
    });
  }
  void frame() {
    session.poll();
    if (online) online->step();
    transport.flush();
  }
  Match& match() { return online->match; }
  Ship& ship(int id) { return match().sim.ships()[id]; }

  ClientSession session;
  ClientTransport transport;
  std::unique_ptr<OnlineMatch> online;
};

class Voyage : public ServerTransport::Users {
 public:
  static constexpr std::uint16_t PORT = 24600;

  Voyage(std::unique_ptr<Match> match, const Models& its_models, std::string_view conditions = "")
      : models(its_models),
        network(loop, clock, engine::parse_conditions(conditions), 5),
        room(300, match->sim.is_lobby(), Mode::QUICK, std::move(match)) {
    room.start_step = 1;
    if (!room.is_harbour) room.state = Room::State::PLAYING;
    replication.attach(room);
  }

  OnlinePlayer& join() {
    OnlinePlayer& player = players.emplace_back(network, clock, models);
    player.session.start(player.transport, "::1", PORT, {.name = fmt::format("Captain {}", players.size())});
    for (int i = 0; i < 600 && !player.online; ++i) pass();
    EXPECT_TRUE(player.online);
    return player;
  }
  void run(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) pass();
  }
  void pass() {
    clock.advance(STEP);
    for (OnlinePlayer& player : players) player.frame();
    transport->poll();
    replication.before_step(room);
    ++room.step;
    if (before_step) before_step();
    room.match->step();
    replication.after_step(room);
    transport->flush();
  }

  Match& match() { return *room.match; }
  Ship& ship(int id) { return room.match->sim.ships()[id]; }

  const Models& models;
  engine::ManualClock clock;
  engine::LoopNetwork loop;
  engine::BadNetwork network;  // the captains' side
  std::unique_ptr<ServerTransport> transport{*ServerTransport::open(loop, clock, {PORT, 128, Build()}, *this)};
  Replication replication{*transport, clock};
  Room room;
  std::deque<OnlinePlayer> players;
  std::function<void()> before_step;

 private:
  Rejoin recognise(const std::string& token) override { return replication.recognise(token); }
  std::vector<RoomInfo> rooms() override { return {}; }
  void joined(int peer, const Captain& captain) override {
    if (const int old = replication.joined(peer, captain)) transport->drop(old);
    Seat* seat = room.seat_of(captain.rejoin.ship);
    if (!seat) {
      seat = &room.seats[_next].emplace(Seat{.ship = _next, .name = captain.name});
      ++_next;
    }
    replication.bind(peer, room, *seat);
    RoomJoined news{.room_id = room.id,
                    .kind = room.is_harbour ? RoomKind::HARBOR : RoomKind::MATCH,
                    .mode = match().setup.mode,
                    .seed = match().setup.seed,
                    .cap = room.cap(),
                    .your_id = seat->ship,
                    .start_step = room.start_step};
    for (const Seat& other : room.captains()) news.roster.push_back({other.ship, other.name});
    transport->send(peer, Control::ROOM_JOINED, engine::to_value(news));
  }
  void left(int peer) override { replication.left(peer); }
  void input(int peer, std::span<const std::uint8_t> packet) override { replication.input(peer, packet); }
  void bad_packet(int peer) override { replication.bad_packet(peer); }
  void request(int /*peer*/, const Request& request) override { requests.push_back(request); }

  int _next = 0;

 public:
  std::vector<Request> requests;
};

}  // namespace kav
