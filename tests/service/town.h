// An account service and the programs of those who use it, in one process and under one clock.
#pragma once

#include <gtest/gtest.h>

#include <list>

#include "engine/key_file.h"
#include "engine/net/loop_network.h"
#include "engine/net/loop_streams.h"
#include "engine/secrets.h"
#include "engine/user_file.h"
#include "game/account/account.h"
#include "service/service.h"

namespace kav::service {

// A player's program: his account, and all that it has told him.
struct Player final : engine::Listener {
  Player(const Dial::Ways& ways, Account::Setup setup) : account(ways, std::move(setup)) {
    account.party_launch.connect(*this, [this](const PartyLaunch& launch) { launches.push_back(launch); });
    account.invited.connect(*this, [this](const std::string& who) { news.push_back("invited by " + who); });
    account.left_ashore.connect(*this, [this](const std::string& who) { news.push_back("left ashore by " + who); });
    account.party_out.connect(*this, [this](const std::string& why) { news.push_back("out: " + why); });
    account.name_forced.connect(*this, [this](const std::string& name) { news.push_back("named " + name); });
    account.kicked.connect(*this, [this](const std::string& why) { news.push_back("kicked: " + why); });
    account.sign_in().page.connect(*this, [this](const std::string& url) { page = url; });
  }
  const AccountState& state() const { return account.state(); }

  Account account;
  std::vector<PartyLaunch> launches;
  std::vector<std::string> news;
  std::string page;
};

class Town : public testing::Test {
 protected:
  static constexpr std::uint16_t PORT = 24602;

  Town() {
    clock.set_unix_seconds(1.8e9);
    network.hosts["localhost"] = std::vector{*engine::parse_ip("::1")};
    start();
  }
  ~Town() override { std::filesystem::remove_all(folder); }

  void start() { service = Service::open(streams, clock, {.folder = folder, .at = {{}, PORT}}).value(); }
  // As its host does, who then has to start it again.
  void change_season(std::string_view from, std::string_view to) {
    service.reset();
    const std::string path = folder + "/season.json";
    std::string json = engine::read_user_file(path).value().value();
    ASSERT_NE(json.find(from), json.npos) << from;
    engine::write_user_file(path, json.replace(json.find(from), from.size(), to));
    start();
    run(5.0);
  }
  AccountEndpoint endpoint() const {
    return given_service(fmt::format("localhost:{}", PORT), folder + "/" + std::string(CERTIFICATE)).value();
  }

  // Without a file, his device forgets its captain with the program.
  Player& player(const std::string& file = "") {
    const std::string path = file.empty() ? "" : folder + "/" + file;
    Player& player =
        players.emplace_back(Dial::Ways{network, streams, clock}, Account::Setup{endpoint(), path, "a-build"});
    player.account.open();
    run(0.2);
    return player;
  }
  Player& captain(const std::string& name, const std::string& file = "") {
    Player& his = player(file);
    his.account.hold(true);
    run(0.2);
    EXPECT_TRUE(ask(his, ask::Create{.name = name})) << name;
    his.account.hold(false);
    return his;
  }
  // Another device of a captain's.
  Player& link(Player& from, const std::string& file = "") {
    Player& other = player(file);
    other.account.hold(true);
    run(0.2);
    EXPECT_EQ(refusal(other, ask::Redeem{.code = ask(from, ask::LinkCode())->code}), "");
    other.account.hold(false);
    return other;
  }

  void run(double seconds) {
    for (double t = 0.0; t < seconds; t += 0.05) {
      clock.advance(0.05);
      for (int i = 0; i < 5; ++i) service->poll();
      for (Player& player : players) player.account.poll();
    }
  }
  // What comes of it; "timeout" too.
  template <class Ask>
  AccountAnswer<typename Ask::Reply> ask(Player& player, const Ask& what) {
    std::optional<AccountAnswer<typename Ask::Reply>> heard;
    player.account.ask(player, what, [&](const auto& answer) {
      EXPECT_FALSE(heard) << "answered twice";
      heard = answer;
    });
    EXPECT_FALSE(heard);
    for (int i = 0; i < 100 && !heard; ++i) run(0.05);
    run(0.1);
    EXPECT_TRUE(heard) << Ask::OP << " was never answered";
    return heard ? *heard : refuse("nothing");
  }
  // The word with which it is refused; "" when it isn't.
  template <class Ask>
  std::string refusal(Player& player, const Ask& what) {
    const auto answer = ask(player, what);
    return answer ? "" : answer.error().err;
  }
  void befriend(Player& one, Player& other) {
    EXPECT_EQ(ask(one, ask::AddFriend{other.state().me.code})->state, "sent");
    EXPECT_EQ(refusal(other, ask::AcceptFriend{one.state().me.name}), "");
  }

  // A game server that shares the service's key, as far as the service sees it.
  void report(const ServerReport& report) { write("server-1", engine::to_value(report)); }
  void report(const MatchReport& report) {
    write("match-" + report.match, engine::to_value(report));
    run(1.1);
  }
  void write(const std::string& name, const engine::Value& report) {
    const std::string key = folder + "/" + std::string(TICKET_KEY);
    write_report(report_folder(key) + "/" + name + ".json", report, load_ticket_keys(key).value());
  }

  const std::string folder = testing::TempDir() + "town" + engine::new_token();
  engine::ManualClock clock;
  engine::LoopNetwork network;
  engine::LoopStreams streams;
  std::unique_ptr<Service> service;
  std::list<Player> players;
};

}  // namespace kav::service
