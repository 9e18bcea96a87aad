// Three friends who sail until midnight, by the screens, over links that break and with a program that dies.
#include "engine/user_file.h"
#include "tests/game/hud/show/bridge.h"
#include "tests/game/stage/show/party_evening.h"

namespace kav {
namespace {

struct WholeEvening : PartyEvening {
  WholeEvening() { steps_a_frame = 9; }  // a press still has one of its own

  const std::string jacks_account = folder + "/jack";
  Player &anne = captain("Anne"), &mary = captain("Mary");
  Player* jack = &start_jack();

  Player& start_jack() { return captain("Jack", "desktop", fmt::format("[::1]:{}", GAMES), jacks_account); }
  // His program is killed, which leaves its files as they are, and started again.
  void restart_jack() {
    std::map<std::string, std::string> files{{jack->seat_file, ""}, {jacks_account, ""}};
    for (auto& [path, text] : files) text = engine::read_user_file(path).value().value();
    const std::string flows = jack->flows;
    jack->link.cut(true);
    players.pop_back();
    for (const auto& [path, text] : files) engine::write_user_file(path, text);
    pass(5.0);
    jack = &players.emplace_back(*this, "desktop", fmt::format("[::1]:{}", GAMES), jacks_account);
    jack->flows = flows;
    pass(1.0);
  }

  void form_party() {
    anne.open_friends();
    for (Player* const other : {&mary, jack}) {
      befriend(anne, *other);
      anne.click("Invite_" + other->account.state().me.name);
      other->click("InviteJoin");
    }
    anne.click("SgBack");
  }
  void sail() {
    for (Player& player : players) player.flows.clear();
    anne.click("SetSail");
    for (Player& player : players) ASSERT_NO_FATAL_FAILURE(pass_until(player, Flow::HARBOUR));
    pass(1.0);
    anne.press(engine::Key::ENTER);
    for (Player& player : players) {
      ASSERT_NO_FATAL_FAILURE(pass_until(player, Flow::PLAYING));
      player.press(engine::Key::W);
    }
  }
  void drop(Player& player, double seconds) {
    player.link.cut(true);
    streams.cut();
    pass(seconds);
    player.link.cut(false);
  }
  // They talk, and touch their games now and then; but for Anne.
  void talk(int minutes) {
    constexpr double FRAME_S = 2.0;
    for (int i = 0; i < minutes * 60 / FRAME_S; ++i) {
      clock.advance(FRAME_S);
      serve();
      show(FRAME_S);
      if (i % 100 == 0) mary.press(engine::Key::UP), jack->press(engine::Key::UP);
    }
  }

  Ship& ship_of(Player& player) { return sea_of(player).ships()[player.online.status().match.my_ship]; }
  void win(Player& winner) { let_win(ship_of(winner), sea_of(winner)); }
  // What he has been through since they set sail, and what he reads in the end.
  static std::string tale(Player& player) {
    const engine::Control* const card = player.find("Place");
    const std::string words = card ? Bridge::words(*card) : "";
    return player.flows + words.substr(0, words.find(" | Quick"));
  }
};

TEST_F(WholeEvening, AmongFriends) {
  form_party();

  ASSERT_NO_FATAL_FAILURE(sail());
  drop(mary, 6.0);
  restart_jack();
  jack->click("REJOIN");
  ASSERT_NO_FATAL_FAILURE(pass_until(*jack, Flow::PLAYING));
  sink(sea_of(mary), ship_of(*jack), &ship_of(mary));
  pass(1.0);
  anne.link.cut(true);
  pass(1.0);
  win(mary);
  pass(7.0);
  anne.link.cut(false);
  pass(8.0);
  EXPECT_EQ(tale(anne), "joining harbour loading countdown playing results SUNK | # | 29 | of 30");
  EXPECT_EQ(tale(mary), "joining harbour loading countdown playing won results VICTORY! | # | 1 | of 30");
  EXPECT_EQ(tale(*jack),
            "joining harbour loading countdown playing "
            "joining loading playing dead results SUNK | # | 30 | of 30");
  for (Player& player : players) {
    EXPECT_EQ(player.button("ResPrimary").text(), "BACK TO PARTY");
    player.click("ResPrimary");
  }
  talk(11);

  ASSERT_NO_FATAL_FAILURE(sail());
  drop(anne, 20.0);  // for so long that she is asked
  anne.press(engine::Key::ENTER);
  ASSERT_NO_FATAL_FAILURE(pass_until(anne, Flow::PLAYING));
  for (Player* const player : {&mary, jack}) player->link.cut(true);
  pass(1.0);
  sink(sea_of(anne), ship_of(mary), &ship_of(anne));
  pass(5.0);
  mary.link.cut(false);
  pass(4.0);
  win(anne);
  pass(2.0);
  jack->link.cut(false);
  pass(8.0);
  EXPECT_EQ(tale(anne),
            "joining harbour loading countdown playing failed "
            "joining loading playing won results VICTORY! | # | 1 | of 30");
  EXPECT_EQ(tale(mary), "joining harbour loading countdown playing dead results SUNK | # | 30 | of 30");
  EXPECT_EQ(tale(*jack), "joining harbour loading countdown playing results SUNK | # | 29 | of 30");
}

// In the harbour one link breaks and one program dies, and the others set sail meanwhile.
TEST_F(WholeEvening, LeavesNobodyInTheHarbour) {
  form_party();
  for (const double seconds : {8.0, 25.0}) {
    SCOPED_TRACE(seconds);
    for (Player& player : players) player.flows.clear();
    anne.click("SetSail");
    for (Player& player : players) ASSERT_NO_FATAL_FAILURE(pass_until(player, Flow::HARBOUR));
    pass(1.0);
    anne.press(engine::Key::ENTER);
    mary.link.cut(true);
    restart_jack();
    pass(seconds - 6.0);
    mary.link.cut(false);
    pass(6.0);
    if (mary.game.flow() == Flow::FAILED) mary.press(engine::Key::ENTER);
    pass(4.0);
    for (const Player& player : players) {
      EXPECT_EQ(word(player.game.flow()), "playing")
          << player.account.state().me.name << " went through " << player.flows;
    }
    for (Player& player : players) player.online.back_to_harbour();
    pass(3.0);
  }
}

}  // namespace
}  // namespace kav
