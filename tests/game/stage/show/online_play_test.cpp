#include "game/stage/show/online_play.h"

#include "game/server/server.h"
#include "tests/game/stage/show/started_game.h"

namespace kav {
namespace {

// A player, and the server that he sails on.
struct OnlinePlayTest : StartedGame {
  OnlinePlayTest() {
    server = *Server::open(network, clock, *models, {.port = 24600, .max_captains = 8, .lobby = {.lan = true}});
    game.emplace(parse_args({"--kav-quality=low"}), *assets, *menu_assets,
                 Machine{display, renderer, clock, online, platform, {}});
  }
  void pass(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) {
      clock.advance(STEP);
      server->pass();
      game->frame(STEP);
    }
  }
  void pass_until(Flow flow) {
    for (int i = 0; i < 900 && game->flow() != flow; ++i) pass(STEP);
    ASSERT_EQ(game->flow(), flow);
  }

  std::unique_ptr<Server> server;
};

TEST_F(OnlinePlayTest, AMatchOnAServerGoesOnBehindThePause) {
  game->sail("Ann", Mode::QUICK);
  pass_until(Flow::HARBOUR);
  EXPECT_TRUE(display.captured);
  pass(1.0);
  online.start_now();
  pass_until(Flow::PLAYING);
  pass(2.0);
  const int before = game->match()->steps_run;
  const double seen = game->show()->scene().time;
  press(engine::Key::ESCAPE);
  EXPECT_TRUE(game->paused());
  EXPECT_FALSE(display.captured);
  pass(5.0);
  EXPECT_NEAR(game->match()->steps_run, before + 150, 1);
  EXPECT_GT(game->show()->scene().time, seen + 4.0);
  press(engine::Key::ESCAPE);
  Match& match = online.match()->match;
  match.events.supply_refused.emit({*match.sim.player(), SupplyAction::REPAIR, std::nullopt, Refusal::LOCKED});
  EXPECT_EQ(game->show()->input().current_feedback(), "Can't use supplies in a deck battle") << "the server says why";
  send(engine::InputEvent::Kind::FOCUS_LOST);
  EXPECT_FALSE(game->paused()) << "nobody waits for him";

  game->go_to_title();
  pass(1.0);
  EXPECT_EQ(game->flow(), Flow::TITLE);
  EXPECT_EQ(online.status().state, OnlineState::TITLE);
  EXPECT_EQ(game->shown(), nullptr);
}

}  // namespace
}  // namespace kav
