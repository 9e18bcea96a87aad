// Friends who find each other and sail together, by what they press: three programs, the account service and a game
// server, all in one process and under one clock.
#include <list>

#include "engine/text.h"
#include "game/server/server.h"
#include "service/service.h"
#include "tests/game/stage/show/started_game.h"

namespace kav {
namespace {

using engine::InputEvent;
using Kind = InputEvent::Kind;

constexpr std::uint16_t ACCOUNTS = 24602, GAMES = 24600;

struct PartyEvening : StartedGame {
  // One who sits before a program of his own.
  struct Player {
    explicit Player(PartyEvening& evening)
        : account({evening.network, evening.streams, evening.clock}, {evening.endpoint(), "", "a-build"}),
          online(evening.network, evening.clock, *models, {.servers = {.option = fmt::format("[::1]:{}", GAMES)}},
                 &account),
          game(parse_args({"--kav-quality=low", "--kav-tutorial-path="}), *assets, *menu_assets,
               Machine{display, renderer, evening.clock, online, account, evening.platform, {}}),
          _evening(evening) {
      account.open();
    }

    std::string_view screen() const {
      const auto key = game.menus().current_screen();
      return key ? word(*key) : "";
    }
    engine::Control* find(std::string_view name) const {
      engine::Control* const root = game.menus().root().find(screen());
      return root ? root->find(name) : nullptr;
    }
    const engine::Button& button(std::string_view name) const { return dynamic_cast<engine::Button&>(*find(name)); }
    std::string read(std::string_view name) const { return dynamic_cast<engine::Label&>(*find(name)).text(); }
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
    void open_friends() {
      if (screen() == "title") click("SetSail");
      click(account.state().party ? "AddToParty" : "InviteLine");
      ASSERT_EQ(screen(), "friends");
    }

    engine::TestDisplay display;
    engine::TestRenderer renderer;
    Account account;
    OnlineFlow online;
    Game game;

   private:
    PartyEvening& _evening;
  };

  PartyEvening() {
    network.hosts["localhost"] = std::vector{*engine::parse_ip("::1")};
    open_service();
    gate.emplace(folder + "/" + std::string(service::TICKET_KEY), "a-build", clock);
    server =
        Server::open(
            network, clock, *models,
            {.port = GAMES, .max_captains = 20, .lobby = {.modes = {Mode::QUICK}, .lan = true, .accounts = &*gate}})
            .value();
  }
  ~PartyEvening() override { players.clear(); }

  void open_service() {
    service = service::Service::open(streams, clock, {.folder = folder, .at = {{}, ACCOUNTS}}).value();
  }
  AccountEndpoint endpoint() const {
    return given_service(fmt::format("localhost:{}", ACCOUNTS), folder + "/" + std::string(service::CERTIFICATE))
        .value();
  }
  Player& captain(const std::string& name) {
    Player& player = players.emplace_back(*this);
    player.account.hold(true);
    pass(0.3);
    player.account.ask(ask::Create{.name = name});
    pass(0.3);
    player.account.hold(false);
    return player;
  }
  void pass(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) {
      clock.advance(STEP);
      if (service) service->poll();
      server->pass();
      gate->write();
      for (Player& player : players) player.game.frame(STEP);
    }
  }
  void befriend(Player& one, Player& other) {
    one.account.ask(ask::AddFriend{other.account.state().me.name});
    pass(0.2);
    other.account.ask(ask::AcceptFriend{one.account.state().me.name});
    pass(0.2);
  }
  void pass_until(const Player& player, Flow flow) {
    for (int i = 0; i < 900 && player.game.flow() != flow; ++i) pass(STEP);
    ASSERT_EQ(player.game.flow(), flow);
  }

  std::unique_ptr<service::Service> service;
  std::optional<AccountGate> gate;
  std::unique_ptr<Server> server;
  std::list<Player> players;
};

TEST_F(PartyEvening, ThreeFriendsFindEachOtherAndSail) {
  Player &anne = captain("Anne"), &mary = captain("Mary"), &jack = captain("Jack");

  // Anne knows Mary's name.
  anne.open_friends();
  anne.click("AddField");
  anne.write("Mary");
  EXPECT_EQ(anne.told(), "Request sent");
  mary.open_friends();
  mary.click("Accept_Anne");
  anne.click("Invite_Mary");
  EXPECT_EQ(mary.screen(), "popup");
  mary.click("InviteJoin");
  EXPECT_EQ(mary.screen(), "connect");
  EXPECT_EQ(mary.told(), "Joined the party");
  EXPECT_EQ(anne.told(), "Mary joined the party");

  // Jack has been told its code.
  jack.open_friends();
  jack.click("AddField");
  jack.write(anne.account.state().party->code);
  EXPECT_EQ(jack.screen(), "connect");
  ASSERT_EQ(anne.account.state().party->members.size(), 3u);

  // Anne leads, and the others go where she does.
  anne.click("Tab0");
  EXPECT_EQ(jack.account.state().party->mode, Mode::QUICK);
  anne.click("PartySail");
  for (Player& player : players) pass_until(player, Flow::HARBOUR);
  pass(1.0);
  anne.press(engine::Key::ENTER);  // they needn't wait for others
  for (Player& player : players) pass_until(player, Flow::PLAYING);

  // Back to where they gather, and home.
  for (Player& player : players) {
    player.online.back_to_harbour();
    pass(1.0);
    EXPECT_EQ(player.screen(), "connect");
    EXPECT_EQ(player.game.flow(), Flow::TITLE);
  }
  mary.open_friends();
  mary.click("Leave");
  EXPECT_FALSE(mary.account.state().party);
  EXPECT_EQ(anne.told(), "Mary left the party");
}

// An invitation disturbs nobody, and is answered wherever the captain is.
TEST_F(PartyEvening, InvitationsWaitForTheirMoment) {
  Player &anne = captain("Anne"), &mary = captain("Mary");
  befriend(anne, mary);
  const auto invite = [&] {
    anne.account.ask(ask::InviteToParty{"Mary", Mode::QUICK});
    pass(1.5);
  };

  // She writes something.
  mary.open_friends();
  mary.click("AddField");
  invite();
  EXPECT_EQ(mary.screen(), "friends");
  mary.press(engine::Key::ESCAPE);
  pass(0.5);
  EXPECT_EQ(mary.read("PopupTitle"), "Anne INVITES YOU");
  anne.account.ask(ask::LeaveParty());
  mary.click("InviteJoin");
  EXPECT_EQ(mary.screen(), "popup") << "with the reason";
  EXPECT_FALSE(mary.find("InviteJoin"));
  mary.click("CLOSE");
  invite();
  EXPECT_EQ(mary.screen(), "popup");
  pass(60.0);
  EXPECT_EQ(mary.screen(), "friends") << "nobody waits any more";

  // She is in a harbour.
  mary.click("SgBack");
  mary.click("SetSail");
  pass_until(mary, Flow::HARBOUR);
  invite();
  EXPECT_TRUE(mary.game.paused());
  EXPECT_EQ(mary.screen(), "popup");
  mary.press(engine::Key::ESCAPE);
  EXPECT_FALSE(mary.game.paused());
  EXPECT_TRUE(mary.account.state().invites.empty());
  invite();
  EXPECT_EQ(mary.screen(), "") << "she has said no";
  mary.press(engine::Key::ESCAPE);
  EXPECT_EQ(mary.screen(), "pause");
}

TEST_F(PartyEvening, NobodyIsStuckWithoutTheService) {
  Player &anne = captain("Anne"), &mary = captain("Mary");
  befriend(anne, mary);
  anne.account.ask(ask::InviteToParty{"Mary"});
  pass(1.5);
  mary.click("InviteJoin");
  ASSERT_EQ(mary.screen(), "connect");
  EXPECT_EQ(mary.button("SetSail").text(), "LEADER SETS SAIL");
  EXPECT_TRUE(mary.button("SetSail").disabled());
  EXPECT_TRUE(mary.button("Connect_quick").disabled());
  EXPECT_FALSE(mary.button("Connect_br").disabled()) << "which is theirs";

  anne.open_friends();
  service.reset();
  streams.cut();
  pass(5.0);
  EXPECT_EQ(anne.screen(), "friends");
  EXPECT_FALSE(anne.button("Retry").disabled());
  anne.click("SgBack");
  EXPECT_FALSE(anne.button("SetSail").disabled());
  open_service();
  anne.click("GuestLine");
  pass(3.0);
  EXPECT_TRUE(anne.find("InviteLine"));
}

}  // namespace
}  // namespace kav
