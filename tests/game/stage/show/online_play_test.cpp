#include "game/stage/show/online_play.h"

#include "game/server/server.h"
#include "tests/game/hud/show/bridge.h"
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
      if (other) other->frame();
      game->frame(STEP);
    }
  }
  Sim& sea_of_server() {
    for (Room* room : server->lobby().rooms()) {
      if (!std::ranges::empty(room->captains())) return room->match->sim;
    }
    throw std::logic_error("nobody is there");
  }
  const engine::Control& hud() { return *game->menus().ui.layer(10).find("HUD"); }
  // Presses a button of the HUD, and lets go of it there or somewhere else.
  void click(std::string_view name, bool there = true) {
    const engine::Control& button = *hud().find(name);
    ASSERT_TRUE(button.shown()) << name;
    const engine::Vec2 at = button.canvas_rect().center() * static_cast<float>(game->menus().ui.stretch());
    const engine::Vec2 end = there ? at : at - engine::Vec2(0.0f, 300.0f);
    using Kind = engine::InputEvent::Kind;
    display.events = {{.kind = Kind::MOUSE_MOTION, .pos = at},
                      {.kind = Kind::MOUSE_BUTTON, .down = true, .pos = at},
                      {.kind = Kind::MOUSE_MOTION, .pos = end},
                      {.kind = Kind::MOUSE_BUTTON, .down = false, .pos = end}};
    pass(STEP);
  }
  void pass_until(Flow flow) {
    for (int i = 0; i < 900 && game->flow() != flow; ++i) pass(STEP);
    ASSERT_EQ(game->flow(), flow);
  }

  std::unique_ptr<Server> server;
  std::optional<OnlineFlow> other;  // another captain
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
  server->lobby().close(60.0);
  pass(0.5);
  EXPECT_EQ(Bridge::words(*hud().find("C3_Banner")), "The server closes in 60 s");

  game->go_to_title();
  pass(1.0);
  EXPECT_EQ(game->flow(), Flow::TITLE);
  EXPECT_EQ(online.status().state, OnlineState::TITLE);
  EXPECT_EQ(game->shown(), nullptr);
}

TEST_F(OnlinePlayTest, WhoeverLostHisShipWatchesOthersAndGoesBackToTheHarbour) {
  game->sail("Ann", Mode::QUICK);
  pass_until(Flow::HARBOUR);
  pass(1.0);
  press(engine::Key::ENTER);
  EXPECT_FALSE(online.status().can.start_now) << "it is on its way";
  pass_until(Flow::COUNTDOWN);
  EXPECT_GT(game->show()->scene().fog.density, 0.8) << "in mist";
  pass_until(Flow::PLAYING);
  pass(2.5);
  const engine::Control& banner = *hud().find("C3_Banner");
  EXPECT_TRUE(banner.shown());
  pass(4.5);
  EXPECT_FALSE(banner.shown());

  Sim &there = sea_of_server(), &here = sim();
  there.referee.eliminate(there.ships()[here.player()->id()], &there.ships()[5], Cause::SUNK);
  pass_until(Flow::DEAD);
  pass(4.0);
  EXPECT_FALSE(display.captured) << "there are buttons";
  const auto watched = [&] { return here.view.focus_ship()->id(); };
  EXPECT_EQ(watched(), 5);
  press(engine::Key::D);
  EXPECT_EQ(watched(), 6);
  click("Net_spec_prev");
  EXPECT_EQ(watched(), 5);
  click("Net_spec_next");
  press(engine::Key::A);
  press(engine::Key::A);
  EXPECT_EQ(watched(), 4);
  press(engine::Key::K);
  EXPECT_EQ(watched(), 5);
  click("Net_spec_prev", false);
  EXPECT_EQ(watched(), 5) << "he let go of it elsewhere";
  press(engine::Key::ESCAPE);
  press(engine::Key::D);
  EXPECT_EQ(watched(), 5) << "behind the pause";
  press(engine::Key::ESCAPE);
  click("Net_spec_harbour");
  EXPECT_EQ(game->flow(), Flow::JOINING);
  pass_until(Flow::HARBOUR);
}

TEST_F(OnlinePlayTest, CaptainsMeetUnderTheirNames) {
  other.emplace(network, clock, *models, OnlineFlow::Setup{.servers = {.option = "::1"}});
  game->sail("Ann", Mode::QUICK);
  const auto read = [&](std::string_view readout) { return Bridge::words(*hud().find(readout)); };
  const auto meet = [&] {
    Sim& sea = sea_of_server();
    const engine::Vec2 ahead = engine::flat(game->show()->scene().camera.forward) * 60.0f;
    sea.ships()[other->status().match.my_ship].teleport(sim().player()->pos2() + ahead, 0.0);
    pass(1.5);
  };
  pass_until(Flow::HARBOUR);
  other->play("Bo", Mode::QUICK);
  pass(1.0);
  meet();
  EXPECT_EQ(read("C11_Nameplates"), "Bo  60 m");
  EXPECT_TRUE(read("Net_Harbour").starts_with("CAPTAINS 2 / 30")) << read("Net_Harbour");

  online.start_now();
  pass_until(Flow::PLAYING);
  meet();
  EXPECT_EQ(read("C11_Nameplates"), "Bo  60 m");

  online.back_to_harbour();
  other->back_to_harbour();
  pass_until(Flow::HARBOUR);
  pass(4.0);
  meet();
  EXPECT_EQ(read("C11_Nameplates"), "Bo  60 m");
  other->quit();
  pass(2.0);
  EXPECT_EQ(read("C11_Nameplates"), "");
  EXPECT_TRUE(read("Net_Harbour").starts_with("CAPTAINS 1 / 30")) << read("Net_Harbour");
}

TEST_F(OnlinePlayTest, APhoneTellsThatItsPlayerIsAway) {
  const auto his_crew_sails = [&] {
    const Sim& sea = sea_of_server();
    return sea.seats.has_caretaker(sea.ships()[sim().player()->id()]);
  };
  for (const bool mobile : {true, false}) {
    game.emplace(parse_args({"--kav-quality=low"}), *assets, *menu_assets,
                 Machine{display, renderer, clock, online, platform, {.mobile = mobile}});
    game->sail("Ann", Mode::QUICK);
    pass_until(Flow::HARBOUR);
    pass(1.0);
    online.start_now();
    pass_until(Flow::PLAYING);
    pass(1.0);
    EXPECT_FALSE(his_crew_sails());
    send(engine::InputEvent::Kind::HIDDEN);
    for (int i = 0; i < 30; ++i) {  // in which his program stands still
      clock.advance(STEP);
      server->pass();
    }
    EXPECT_EQ(his_crew_sails(), mobile) << "a desktop's player may still look on";
    send(engine::InputEvent::Kind::SHOWN);
    pass(1.0);
    EXPECT_FALSE(his_crew_sails());
  }
}

}  // namespace
}  // namespace kav
