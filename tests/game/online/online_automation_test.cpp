#include "game/online/online_automation.h"

#include <gtest/gtest.h>

#include "engine/log.h"
#include "engine/net/loop_network.h"
#include "game/server/server.h"
#include "tests/game/naval/sea.h"

namespace kav {
namespace {

TEST(OnlineAutomation, PlaysAsManyMatchesAsItIsAskedFor) {
  engine::ManualClock clock;
  engine::LoopNetwork network;
  const auto server =
      *Server::open(network, clock, no_models(), {.port = 24600, .max_captains = 8, .lobby = {.lan = true}});
  OnlineFlow flow(network, clock, no_models(), {.servers = {.option = "::1"}});
  const LaunchOptions options = parse_args({"--kav-online", "--kav-name=Ann", "--kav-online-cycles=2",
                                            "--kav-online-back-s=1", "--kav-start-now", "--kav-acct-probe"});
  std::string states, told;
  engine::set_log_sink([&](engine::LogTo, std::string_view line) {
    if (line.starts_with("acct probe") || line.starts_with("[kav] online automation")) (told += line) += '\n';
  });
  OnlineAutomation automation(options, flow, clock);
  flow.changed.connect([&] { states += fmt::format("{} ", ONLINE_STATE_WORDS[flow.status().state]); });
  for (double t = 0.0; t < 60.0 && !automation.is_done(); t += STEP) {
    clock.advance(STEP);
    flow.frame();
    automation.frame();
    server->pass();
    if (flow.status().state != OnlineState::PLAYING) continue;
    for (Room* room : server->lobby().rooms()) {
      if (!room->is_harbour) room->match->sim.referee.eliminate(room->match->sim.ships()[0], nullptr, Cause::STORM);
    }
  }
  engine::set_log_sink({});
  EXPECT_EQ(told,
            "[kav] online automation: PLAY ONLINE <default server> as Ann (quick)\n"
            "acct probe: joined acct=guest\n"
            "[kav] online automation: START NOW\n"
            "[kav] online automation: Back to harbour (match 1 of 2)\n"
            "[kav] online automation: START NOW\n"
            "[kav] online automation: 2 matches played, leaving\n");
  EXPECT_TRUE(automation.is_done());
  EXPECT_EQ(states,
            "harbour loading countdown playing dead joining "
            "harbour loading countdown playing dead ");
  EXPECT_EQ(flow.prefs.remembered().name, "Ann");
}

}  // namespace
}  // namespace kav
