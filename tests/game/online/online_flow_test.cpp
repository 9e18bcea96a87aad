#include "game/online/online_flow.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/net/conditions.h"
#include "engine/net/loop_network.h"
#include "game/server/server.h"
#include "tests/game/naval/sea.h"

namespace kav {
namespace {

using State = OnlineState;

class OnlineFlowTest : public testing::Test {
 protected:
  static constexpr std::uint16_t PORT = 24600;

  void open_server(const Build& build = {}, int captains = 8) {
    server = *Server::open(loop, clock, no_models(),
                           {.port = PORT, .max_captains = captains, .build = build, .lobby = {.lan = true}});
  }
  OnlineFlow& add_player(const OnlineFlow::Setup& setup = {.servers = {.option = "::1"}}) {
    return players.emplace_back(network, clock, no_models(), setup);
  }
  void run(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) step();
  }
  void step() {
    clock.advance(STEP);
    for (OnlineFlow& player : players) player.frame();
    if (server) server->pass();
  }
  // How long it takes to get there; infinitely long if it isn't the next state.
  double time_to(State state) {
    const State before = status().state;
    for (double t = 0.0; t < 120.0; t += STEP) {
      if (status().state == state) return t;
      if (status().state != before) break;
      step();
    }
    return engine::INF;
  }
  void sail() {
    flow.play("Ann", Mode::QUICK);
    ASSERT_LT(time_to(State::HARBOUR), 1.0);
    run(1.0);
    flow.start_now();
    ASSERT_LT(time_to(State::LOADING), 12.0);
    ASSERT_LT(time_to(State::COUNTDOWN), 1.0);
    ASSERT_LT(time_to(State::PLAYING), 3.5);
  }
  Sim& sea() {
    for (Room* room : server->lobby().rooms()) {
      if (!room->is_harbour) return room->match->sim;
    }
    throw std::logic_error("no match is on");
  }
  void end_match() {
    Sim& sim = sea();
    for (Ship& ship : sim.ships()) sim.referee.eliminate(ship, nullptr, Cause::STORM);
    run(1.0);
  }
  const OnlineStatus& status() const { return flow.status(); }

  engine::ManualClock clock;
  engine::LoopNetwork loop;
  engine::BadNetwork network{loop, clock, engine::Conditions(), 5};
  std::unique_ptr<Server> server;
  std::deque<OnlineFlow> players;
  OnlineFlow& flow = add_player();
};

TEST_F(OnlineFlowTest, FromTheTitleThroughAMatchAndBack) {
  open_server();
  flow.play("Ann", Mode::QUICK);
  EXPECT_EQ(status().state, State::JOINING);
  ASSERT_LT(time_to(State::HARBOUR), 1.0);
  run(1.0);
  EXPECT_EQ(status().harbour.captains_text, "CAPTAINS 1 / 30");
  EXPECT_EQ(status().harbour.countdown_text, "SETTING SAIL IN 0:44");
  ASSERT_TRUE(status().can.start_now);
  flow.start_now();
  ASSERT_LT(time_to(State::LOADING), 12.0);
  EXPECT_EQ(status().match.ships, 30);
  ASSERT_LT(time_to(State::COUNTDOWN), 1.0);
  EXPECT_NEAR(status().match.starts_in_s, 3.0, 0.2);
  ASSERT_LT(time_to(State::PLAYING), 3.5);

  Sim& sim = sea();
  sim.referee.eliminate(sim.ships()[status().match.my_ship], &sim.ships()[7], Cause::SUNK);
  ASSERT_LT(time_to(State::DEAD), 1.0);
  EXPECT_EQ(status().match.killer, 7);
  EXPECT_EQ(status().match.watched, 7);
  EXPECT_EQ(status().match.card->place, 30);
  EXPECT_NEAR(time_to(State::SPECTATE), 3.0, 0.1);

  end_match();
  ASSERT_EQ(status().state, State::RESULTS);
  EXPECT_EQ(status().match.table.size(), 30u);
  EXPECT_EQ(status().match.table[0].id, 29);

  flow.back_to_harbour();
  EXPECT_EQ(status().state, State::JOINING);
  ASSERT_LT(time_to(State::HARBOUR), 1.0);
  flow.quit();
  EXPECT_EQ(status().state, State::TITLE);
  run(1.0);
  EXPECT_EQ(server->lobby().connected(), 0);
}

// --- whatever goes wrong ends with a card that says what happened and what to do
// --------------------------------------

std::string card(const OnlineFlow& flow) {
  if (flow.status().state != State::ERROR) return "none";
  const OnlineError& error = flow.status().error;
  return fmt::format("{}\n{}\n{}", error.text, error.detail, flow.status().can.retry ? error.action : "no retry");
}

TEST_F(OnlineFlowTest, AServerThatIsSilentIsTriedFourTimes) {
  const auto silent = *loop.open(PORT);
  std::string attempts, texts, text;
  std::set<std::uint16_t> callers;
  double t = 0.0;
  flow.play("Ann", Mode::QUICK);
  for (; status().state == State::JOINING; t += STEP) {
    step();
    engine::Address from;
    std::array<std::uint8_t, 100> room;
    while (silent->receive(from, room)) {
      if (callers.insert(from.port).second) attempts += fmt::format("{:.1f} ", t);
    }
    const std::string before = std::exchange(text, status().joining.text);
    if (text != before) texts += fmt::format("{:.1f} s: {}\n", t, text);
  }
  EXPECT_EQ(attempts, "0.0 5.5 11.5 18.5 ");
  EXPECT_EQ(texts,
            "0.0 s: Joining…\n"
            "5.0 s: Joining… (try 2 of 4)\n"
            "10.5 s: Joining… (try 3 of 4)\n"
            "16.5 s: Joining… (try 4 of 4)\n");
  EXPECT_NEAR(t, 23.5, 0.1);
  EXPECT_EQ(card(flow), "Can't reach the server\nCheck that the server is running and on the same Wi-Fi.\n");
}

TEST_F(OnlineFlowTest, WhoIsRefusedHearsWhy) {
  const Build build{"ours", 200.0, "rules"};
  OnlineFlow& player = add_player({.build = build, .servers = {.option = "::1"}});
  const auto answer = [&](const Build& its_build, int captains) {
    server.reset();
    open_server(its_build, captains);
    player.play("Ann", Mode::BR);
    run(1.5);
    return card(player);
  };
  EXPECT_EQ(answer({"theirs", 100.0, "rules"}, 1),
            "The server is older than your game\nThe server is being updated. Try again soon.\nno retry");
  EXPECT_EQ(answer({"theirs", 300.0, "rules"}, 1),
            "Update the game\nA new version of Kavenmoor is out. Install it to play online.\nno retry");
  EXPECT_EQ(answer(build, 0), "Server full\n\n");
}

TEST_F(OnlineFlowTest, AServerThatClosesSaysSo) {
  open_server();
  flow.play("Ann", Mode::QUICK);
  run(1.0);
  server->lobby().close(0.0);
  run(1.0);
  EXPECT_EQ(card(flow), "The server is closing. Join again in a while.\n\n");
}

TEST_F(OnlineFlowTest, WhoeverLosesHisLinkComesBackToHisShip) {
  open_server();
  sail();
  network.cut(true);
  run(17.2);
  EXPECT_EQ(card(flow), "Connection lost\nChecking the server…\nREJOIN");
  EXPECT_FALSE(flow.match());
  network.cut(false);
  run(7.0);
  EXPECT_EQ(
      card(flow),
      "Connection lost\nYour crew keeps your ship sailing. REJOIN puts you back on board while she floats.\nREJOIN");
  flow.retry();
  EXPECT_EQ(status().joining.goal, OnlineGoal::SHIP);
  ASSERT_LT(time_to(State::LOADING), 1.0);
  ASSERT_LT(time_to(State::COUNTDOWN), 1.0);
  ASSERT_LT(time_to(State::PLAYING), 1.0);
  EXPECT_EQ(status().notice.text, "Back on board");
  EXPECT_EQ(status().match.my_ship, 0);
}

TEST_F(OnlineFlowTest, AServerThatIsGoneIsAskedForSixteenSeconds) {
  open_server();
  sail();
  server.reset();
  EXPECT_NEAR(time_to(State::ERROR), 15.0, 0.1);
  const std::string first = card(flow);
  EXPECT_EQ(first, "Connection lost\nChecking the server…\nREJOIN");
  run(15.9);
  EXPECT_EQ(card(flow), first);
  run(0.2);
  EXPECT_EQ(card(flow),
            "Connection lost\nThe server can't be reached right now. Check your internet connection, then REJOIN: your "
            "crew keeps your ship sailing meanwhile.\nREJOIN");
}

TEST_F(OnlineFlowTest, AServerThatHasRestartedHasOtherMatches) {
  open_server();
  sail();
  server.reset();
  open_server();
  run(5.0);
  EXPECT_EQ(card(flow), "The server restarted\nThat match has ended. Join the harbour to sail again.\nJOIN HARBOUR");
  flow.retry();
  ASSERT_LT(time_to(State::HARBOUR), 1.0);

  server.reset();
  open_server();
  run(6.0);
  EXPECT_EQ(status().state, State::HARBOUR) << "one is as good as another";
  EXPECT_EQ(status().notice.text, "The server restarted");
}

TEST_F(OnlineFlowTest, ResultsStayWithoutTheirServer) {
  open_server();
  sail();
  end_match();
  ASSERT_EQ(status().state, State::RESULTS);
  server.reset();
  run(20.0);
  EXPECT_EQ(status().state, State::RESULTS);
  EXPECT_TRUE(status().match.is_offline);
  EXPECT_EQ(status().match.table.size(), 30u);
  open_server();
  flow.back_to_harbour();
  EXPECT_LT(time_to(State::HARBOUR), 1.0);
}

}  // namespace
}  // namespace kav
