// Captains in front of their programs, the account service and a game server, all in one process and under one clock.
#pragma once

#include <list>

#include "engine/text.h"
#include "game/server/captain.h"
#include "game/server/server.h"
#include "service/service.h"
#include "tests/game/stage/show/started_game.h"

namespace kav {

struct PartyEvening : StartedGame {
  static constexpr std::uint16_t ACCOUNTS = 24602, GAMES = 24600;
  using Kind = engine::InputEvent::Kind;

  // One who sits before a program of his own.
  struct Player {
    // Without an account file his captain is forgotten with the program.
    explicit Player(PartyEvening& evening, std::string_view device = "desktop",
                    const std::string& on = fmt::format("[::1]:{}", GAMES), const std::string& account_file = "")
        : seat_file(evening.next_seat()),
          link(evening.network, evening.clock, engine::Conditions(), 5),
          account({evening.network, evening.streams, evening.clock}, {evening.endpoint(), account_file, "a-build"}),
          online(link, evening.clock, *models, {.seat_path = seat_file, .servers = {.option = on}}, &account),
          game(parse_args({"--kav-quality=low", "--kav-tutorial-path=" + evening.lessons,
                           device == "desktop" ? "" : fmt::format("--kav-touch={}", device)}),
               *assets, *menu_assets,
               Machine{display,
                       renderer,
                       evening.clock,
                       online,
                       account,
                       evening.platform,
                       {.mobile = device != "desktop"}}),
          _evening(evening) {
      account.open();
    }

    std::string_view screen() const {
      const auto key = game.menus().current_screen();
      return key ? word(*key) : "";
    }
    std::string_view focus() const {
      const engine::Control* const focused = game.menus().ui.focused();
      return focused ? std::string_view(focused->name) : "";
    }
    engine::Control* find(std::string_view name) const {
      engine::Control* const root = game.menus().root().find(screen());
      return root ? root->find(name) : nullptr;
    }
    const engine::Button& button(std::string_view name) const { return dynamic_cast<engine::Button&>(*find(name)); }
    std::string read(std::string_view name) const { return dynamic_cast<engine::Label&>(*find(name)).text(); }
    void hear_of_hunt() {  // of which he is told once
      _evening.pass(1.1);
      if (!find("HuntIsOn")) return;
      click("OK");
      EXPECT_TRUE(account.state().hunt->me.seen);
    }
    void click(std::string_view name) {
      _evening.pass(0.8);  // what a screen keeps off as it opens is over
      const engine::Control* const control = find(name);
      ASSERT_TRUE(control && control->shown()) << name << " on " << screen();
      const engine::Vec2 at = control->canvas_rect().center() * static_cast<float>(game.menus().ui.stretch());
      display.events = {{.kind = Kind::MOUSE_MOTION, .pos = at},
                        {.kind = Kind::MOUSE_BUTTON, .down = true, .pos = at},
                        {.kind = Kind::MOUSE_BUTTON, .down = false, .pos = at}};
      _evening.pass(0.3);
    }
    void press(engine::Key key) {
      display.events = {{.kind = Kind::KEY, .key = key, .down = true}, {.kind = Kind::KEY, .key = key, .down = false}};
      _evening.pass(0.3);
    }
    void write(std::string_view text) {
      for (const char c : text) {
        display.events.push_back({.kind = Kind::TEXT, .character = static_cast<char32_t>(c)});
      }
      _evening.pass(0.1);
      press(engine::Key::ENTER);
    }
    // What the game tells over whatever screen there is.
    std::string told() const {
      const auto* const label = game.menus().root().find("News")->find<engine::Label>("SgLabel");
      return label ? label->text() : "";
    }
    // On the title, and on the card that it opens.
    void set_sail() {
      click("SetSail");
      click("SetSail");
    }
    void open_friends() {
      if (screen() == "title") click("SetSail");
      click(account.state().party ? "AddToParty" : "InviteLine");
      ASSERT_EQ(screen(), "friends");
    }

    void note_flow() {
      if (std::exchange(_flow, game.flow()) != game.flow()) flows += fmt::format("{} ", word(game.flow()));
    }

    const std::string seat_file;
    std::string flows;  // through which he has come, until a test forgets them
    engine::TestDisplay display;
    engine::TestRenderer renderer;
    engine::BadNetwork link;  // to the game server
    Account account;
    OnlineFlow online;
    Game game;

   private:
    PartyEvening& _evening;
    Flow _flow = Flow::TITLE;
  };

  PartyEvening() {
    clock.set_unix_seconds(1.8e9);  // no device is new for ever
    network.hosts["localhost"] = std::vector{*engine::parse_ip("::1")};
    open_service();
    gate.emplace(folder + "/" + std::string(service::TICKET_KEY), Build{.id = "a-build"}, clock);
    open_server();
  }
  ~PartyEvening() override { players.clear(); }

  std::string next_seat() const { return fmt::format("{}/seat{}", folder, players.size()); }  // of the next player
  void open_service() {
    service = service::Service::open(streams, clock, {.folder = folder, .at = {{}, ACCOUNTS}}).value();
  }
  void open_server() {
    server =
        Server::open(
            network, clock, *models,
            {.port = GAMES, .max_captains = 20, .lobby = {.modes = {Mode::QUICK}, .lan = true, .accounts = &*gate}})
            .value();
  }
  AccountEndpoint endpoint() const {
    return given_service(fmt::format("localhost:{}", ACCOUNTS), folder + "/" + std::string(service::CERTIFICATE))
        .value();
  }
  template <class... Setup>
  Player& captain(const std::string& name, const Setup&... setup) {
    Player& player = players.emplace_back(*this, setup...);
    player.account.hold(true);
    pass(0.3);
    player.account.ask(ask::Create{.name = name});
    pass(0.3);
    player.account.hold(false);
    player.hear_of_hunt();
    return player;
  }
  void pass(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) {
      clock.advance(STEP);
      serve();
      if (++_steps % steps_a_frame == 0) show(steps_a_frame * STEP);
    }
  }
  void serve() {
    if (service) service->poll();
    if (server) server->pass();
    gate->write();
  }
  void show(double dt) {
    for (Player& player : players) {
      player.game.frame(dt);
      player.note_flow();
    }
  }
  void befriend(Player& one, Player& other) {
    one.account.ask(ask::AddFriend{other.account.state().me.name});
    pass(0.2);
    other.account.ask(ask::AcceptFriend{one.account.state().me.name});
    pass(0.2);
  }
  void gather(Player& leader, Player& other) {  // who becomes her friend, and comes to her party
    befriend(leader, other);
    leader.account.ask(ask::InviteToParty{other.account.state().me.name, Mode::QUICK});
    pass(1.5);
    other.click("InviteJoin");
  }
  void pass_until(const Player& player, Flow flow) {
    for (int i = 0; i < 900 && player.game.flow() != flow; ++i) pass(STEP);
    ASSERT_EQ(word(player.game.flow()), word(flow))
        << player.account.state().me.name << " went through " << player.flows << "and reads: " << player.told();
  }

  // The match that she sails in, on the server.
  Sim& sea_of(Player& player) {
    const std::string& name = player.online.match()->match.sim.player()->state.name;
    for (Room* const room : server->lobby().rooms()) {
      for (const Seat& seat : room->captains()) {
        if (seat.captain->name == name) return room->match->sim;
      }
    }
    throw std::logic_error(name + " is at no sea");
  }
  void sink(Sim& sea, Ship& victim, Ship* killer) {
    sea.referee.eliminate(victim, killer, Cause::SUNK);
    pass(STEP);
  }
  void end(Sim& sea) {  // with the last ship as its winner
    let_win(sea.ships().back(), sea);
  }

  std::unique_ptr<service::Service> service;
  std::optional<AccountGate> gate;
  std::unique_ptr<Server> server;
  std::list<Player> players;
  std::string lessons;    // the file of who has just got the game; "": they know it
  int steps_a_frame = 1;  // of their games, for tests with much to show

 private:
  int _steps = 0;
};

}  // namespace kav
