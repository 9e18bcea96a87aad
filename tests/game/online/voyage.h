// Captains who see a server's room as their programs do, but for the pictures, on a network as bad as one likes.
#pragma once

#include "engine/net/conditions.h"
#include "game/online/online_match.h"
#include "tests/game/server/small_server.h"

namespace kav {

// Builds each match to which he is called, as soon as he hears of it.
struct OnlinePlayer : engine::Listener {
  OnlinePlayer(engine::Network& network, const engine::Clock& clock, const Models& its_models)
      : models(its_models), session(clock), transport(network, clock, Build(), session) {
    session.room_joined.connect<&OnlinePlayer::enter>(*this);
    session.launched.connect<&OnlinePlayer::enter>(*this);
  }
  void enter(const RoomJoined& its_room) {
    if (std::exchange(room, its_room.room_id) == its_room.room_id) return;  // he is back
    online.reset();
    online = std::make_unique<OnlineMatch>(its_room, models, session);
  }
  void frame() {
    const bool sails = online != nullptr;  // else a test may want to listen first
    session.poll();
    if (sails) online->step();
    transport.flush();
  }
  Match& match() { return online->match; }
  Ship& ship(int id) { return match().sim.ships()[id]; }

  const Models& models;
  ClientSession session;
  ClientTransport transport;
  int room = -1;
  std::unique_ptr<OnlineMatch> online;
};

class Voyage : public SmallServer {
 public:
  Voyage(std::unique_ptr<Match> match, const Models& its_models, std::string_view conditions = "")
      : SmallServer(std::move(match)),
        models(its_models),
        weather(network, clock, engine::parse_conditions(conditions).value(), 5) {
    room.start_step = 1;
  }

  OnlinePlayer& sign_on(std::string token = "") {
    OnlinePlayer& captain = captains.emplace_back(weather, clock, models);
    captain.session.start(captain.transport, "::1", PORT, {.name = "Ann", .token = std::move(token)});
    for (int i = 0; i < 600 && !captain.online; ++i) step();
    EXPECT_TRUE(captain.online);
    return captain;
  }
  void sail(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) step();
  }
  void step() {
    for (OnlinePlayer& captain : captains) captain.frame();
    pass();
  }
  Match& match() { return *room.match; }

  const Models& models;
  engine::BadNetwork weather;  // between the captains and the server
  std::deque<OnlinePlayer> captains;
  std::vector<Request> requests;

 private:
  void joined(int peer, const AuthRequest& captain, bool is_back) override {
    SmallServer::joined(peer, captain, is_back);
    RoomJoined news{.room_id = room.id,
                    .kind = RoomKind::MATCH,
                    .mode = match().setup.mode,
                    .seed = match().setup.seed,
                    .cap = room.cap(),
                    .start_step = room.start_step};
    for (const Seat& seat : room.captains()) {
      news.roster.push_back({seat.ship, "Captain"});
      if (seat.peer() == peer) news.your_id = seat.ship;
    }
    transport->send(peer, News::ROOM_JOINED, engine::to_value(news));
  }
  void request(int /*peer*/, const Request& request) override { requests.push_back(request); }
};

}  // namespace kav
