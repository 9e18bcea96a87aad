#include <fstream>

#include "engine/log.h"
#include "game/server/server.h"
#include "tests/game/server/small_fleet.h"
#include "tests/service/town.h"

namespace kav::service {
namespace {

// Service, game server and players' programs, all in one process and under one clock.
class Evening : public Town {
 protected:
  Evening() {
    engine::set_log_level(engine::LogLevel::DETAILS);
    engine::set_log_sink([this](engine::LogTo, std::string_view line) { (log += line) += '\n'; });
    std::filesystem::create_directories(folder + "/inputs");
    gate.emplace(folder + "/" + std::string(TICKET_KEY), "a-build", clock);
    server = Server::open(network, clock, models,
                          {.port = 24600,
                           .max_captains = 20,
                           .lobby = {.modes = {Mode::BR}, .lan = true, .accounts = &*gate},
                           .replication = {.input_logs = folder + "/inputs"}})
                 .value();
  }
  ~Evening() override {
    engine::set_log_sink({});
    engine::set_log_level(engine::LogLevel::NEWS);
  }

  void pass(double seconds) {
    for (double t = 0.0; t < seconds; t += STEP) {
      clock.advance(STEP);
      service->poll();
      for (Player& player : players) player.account.poll();
      for (Sailor& sailor : sailors) {
        sailor.transport.poll();
        if (sailor.reply) sailor.send_input();
        sailor.transport.flush();
      }
      server->pass();
      gate->write();
    }
  }
  Sailor& join(const AuthRequest& request) {
    Sailor& sailor = sailors.emplace_back(network, clock);
    sailor.transport.connect("::1", 24600, request, false);
    pass(0.3);
    secrets.push_back(request.ticket);
    secrets.push_back(sailor.reply->token);
    return sailor;
  }
  Room& room_of(const Sailor& sailor) {
    for (Room* const room : server->lobby().rooms()) {
      if (room->id == sailor.room.room_id) return *room;
    }
    throw std::runtime_error("he is nowhere");
  }

  // The key that a device has in its file.
  std::string key_in(const std::string& file) const {
    return engine::KeyFile::load(folder + "/" + file).get("account", "key").text();
  }
  static std::string read(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

  const Models models{engine::Value()};
  std::optional<AccountGate> gate;
  std::unique_ptr<Server> server;
  std::deque<Sailor> sailors;
  std::string log;
  std::vector<std::string> secrets;
};

TEST_F(Evening, OfThreeWhoSailTogether) {
  Player &anne = captain("Anne", "anne.cfg"), &mary = captain("Mary", "mary.cfg"), &jack = captain("Jack", "jack.cfg");
  for (Player* const friend_of_hers : {&mary, &jack}) {
    EXPECT_EQ(ask(anne, ask::AddFriend{friend_of_hers->state().me.code})->state, "sent");
    EXPECT_EQ(refusal(*friend_of_hers, ask::AcceptFriend{"Anne"}), "");
    EXPECT_EQ(refusal(anne, ask::InviteToParty{friend_of_hers->state().me.name}), "");
    EXPECT_EQ(refusal(*friend_of_hers, ask::JoinParty{"Anne"}), "");
  }
  for (int i = 0; i < 9; ++i) {  // other evenings
    report(MatchReport{fmt::format("m{}", i), Mode::BR, 100, {{"1", 50, true}, {"2", 40, true}, {"3", 30, true}}});
  }

  // They set sail, and meet in one harbour.
  pass(1.5);
  ASSERT_TRUE(ask(anne, ask::SailParty{Mode::BR}));
  std::map<Player*, Sailor*> at_sea;
  for (Player* const player : {&anne, &mary, &jack}) {
    at_sea[player] = &join({.ticket = player->launches.at(0).tickets.at(0)});
    EXPECT_EQ(at_sea[player]->reply->name, player->state().me.name);
    at_sea[player]->transport.send({.kind = Request::Kind::QUEUE});
  }
  pass(0.5);
  EXPECT_EQ(at_sea[&jack]->room.notice, "Party aboard: 3 captains");
  at_sea[&anne]->transport.send({.kind = Request::Kind::START_NOW});
  for (int i = 0; i < 60 && at_sea[&anne]->go.start_step < 0; ++i) pass(1.0);
  pass(5.0);
  Room& room = room_of(*at_sea[&anne]);
  ASSERT_EQ(room.state, Room::State::PLAYING);
  EXPECT_EQ(anne.state().friends[0].state, Friend::State::SEA);

  // One drops, and comes back to her ship.
  const int ship = at_sea[&mary]->room.your_id;
  const std::string token = at_sea[&mary]->reply->token;
  at_sea[&mary]->transport.close();
  streams.cut();
  pass(3.0);
  EXPECT_TRUE(mary.state().is_signed_in);
  const Sailor& back = join({.token = token});
  EXPECT_EQ(back.reply->rejoin, "seat");
  EXPECT_EQ(back.reply->name, "Mary");
  EXPECT_EQ(back.room.your_id, ship);

  // Anne sinks everybody, and the match counts for all three.
  std::vector<Ship>& ships = room.match->sim.ships();
  Ship& hers = ships[static_cast<std::size_t>(at_sea[&anne]->room.your_id)];
  for (Ship& other : ships) {
    if (&other != &hers) room.match->sim.referee.eliminate(other, &hers, Cause::SUNK);
  }
  pass(3.0);
  const Results& results = at_sea[&anne]->results.back();
  EXPECT_TRUE(results.recorded);
  for (Player* const player : {&anne, &mary, &jack}) {
    ASSERT_FALSE(player->state().added.empty());
    EXPECT_EQ(player->state().added.back().match, results.match_uid);
  }
  EXPECT_GT(anne.state().added.back().rating->now, anne.state().added.back().rating->before);
  EXPECT_EQ(ask(jack, ask::GetBoard{Ranking::SUNK})->rows.at(0).name, "Anne");
  EXPECT_EQ(anne.state().me.standing->places.of(Ranking::WINS), 1);

  // Another device, and the end of it all.
  Player& phone = player("phone.cfg");
  phone.account.hold(true);
  run(0.2);
  EXPECT_EQ(refusal(phone, ask::Redeem{.code = ask(anne, ask::LinkCode())->code}), "");
  EXPECT_EQ(phone.state().me.name, "Anne");
  for (const std::string file : {"anne.cfg", "mary.cfg", "jack.cfg", "phone.cfg"}) secrets.push_back(key_in(file));
  EXPECT_EQ(refusal(jack, ask::Delete()), "");
  EXPECT_EQ(anne.state().friends.size(), 1u);

  // Nothing of what must stay secret is in the log, or where others can read it.
  server.reset();
  secrets.push_back(read(folder + "/" + std::string(TICKET_KEY)));
  std::string in_the_open = log;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    const bool is_open =
        (entry.status().permissions() & std::filesystem::perms::others_read) != std::filesystem::perms::none;
    if (entry.is_regular_file() && is_open) in_the_open += read(entry.path());
  }
  EXPECT_GT(in_the_open.size(), 10'000u);
  for (const std::string& secret : secrets) {
    if (!secret.empty()) EXPECT_EQ(in_the_open.find(secret), std::string::npos) << secret;
  }
}

}  // namespace
}  // namespace kav::service
