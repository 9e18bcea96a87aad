// Who a captain is, as he sees and chooses it.
#include "engine/show/ui/layout_check.h"
#include "game/menus/show/title_plates.h"
#include "tests/game/stage/show/party_evening.h"

namespace kav {
namespace {

struct NameCard : PartyEvening {
  Player& newcomer(std::string_view device = "desktop") {
    Player& player = players.emplace_back(*this, device);
    pass(0.3);
    return player;
  }
  static std::string name_on(const Player& player) {
    return dynamic_cast<engine::TextField&>(*player.find("NameField")).text();
  }
};

TEST_F(NameCard, APlayerBecomesACaptainInTwoPresses) {
  Player& player = newcomer();
  player.press(engine::Key::ENTER);
  EXPECT_EQ(player.screen(), "name");
  const std::string name = name_on(player);
  EXPECT_GE(name.size(), 3u) << "one is suggested";
  player.press(engine::Key::ENTER);
  EXPECT_EQ(player.screen(), "connect");
  EXPECT_EQ(player.account.state().me.name, name);
}

TEST_F(NameCard, WhoComesFromTheTutorialIsAskedToo) {
  Player& player = newcomer();
  player.click("Tutorial");
  pass_until(player, Flow::PLAYING);
  for (int i = 0; i < 12; ++i) player.press(engine::Key::BACKSPACE);  // past each lesson
  player.click("ReadyOnline");
  EXPECT_EQ(player.screen(), "name");
  player.press(engine::Key::ENTER);
  EXPECT_EQ(player.screen(), "connect");
}

TEST_F(NameCard, ARefusedNameCanBeMended) {
  captain("Anne Bonny");
  Player& player = newcomer();
  player.click("SetSail");
  player.click("NameField");
  for (const auto& [name, words] : {std::pair("ab", "3 to 16 letters"),
                                    {"Anne Bonny", "Name taken"},
                                    {"Bl_a", "Letters, numbers and spaces only"}}) {
    player.write(name);  // in place of the last one
    EXPECT_EQ(player.read("NameStatus"), words);
  }
  player.click("NameNew");
  EXPECT_NE(name_on(player), "Bl_a");
  player.click("NameField");
  player.write(" Mary Read ");
  EXPECT_EQ(player.account.state().me.name, "Mary Read");
}

TEST_F(NameCard, NoSuggestionTakesThePlaceOfWhatWasWritten) {
  Player& player = newcomer();
  player.click("SetSail");
  auto slow = std::move(service);
  player.click("NameNew");
  player.click("NameField");
  for (const char32_t c : U"Mary") {
    if (c != 0) player.display.events.push_back({.kind = Kind::TEXT, .character = c});
  }
  pass(0.1);
  service = std::move(slow);
  pass(0.3);
  player.press(engine::Key::TAB);
  EXPECT_FALSE(player.game.menus().ui.writing());
  EXPECT_EQ(name_on(player), "Mary");
}

TEST_F(NameCard, AnotherDeviceDoesNotInterruptWhoeverWrites) {
  Player& player = newcomer();
  const engine::Ui& ui = player.game.menus().ui;
  player.click("SetSail");
  player.click("NameField");
  ASSERT_TRUE(player.display.written) << "where the system may not put its keyboard";
  EXPECT_TRUE(
      player.display.written->contains(ui.focused()->canvas_rect().center() * static_cast<float>(ui.stretch())));
  player.display.events = {{.kind = Kind::TEXT, .character = U'x'}, {.kind = Kind::TOUCH, .down = true}};
  pass(0.1);
  EXPECT_EQ(name_on(player), "x");
  EXPECT_TRUE(ui.writing());
  EXPECT_FALSE(ui.touch);
  player.press(engine::Key::ESCAPE);
  EXPECT_FALSE(player.display.written);
  EXPECT_TRUE(ui.touch);
  EXPECT_EQ(name_on(player), "x");
}

TEST_F(NameCard, ACodeBringsACaptainToAnotherDevice) {
  std::string code;
  Player& here = captain("Anne Bonny");
  here.account.ask(here.online, ask::LinkCode(), [&](const auto& answer) { code = answer->code; });
  pass(0.3);
  Player& there = newcomer();
  there.click("SetSail");
  there.click("NameOther");
  there.write("12");
  EXPECT_EQ(there.read("NameStatus"), "Wrong code");
  there.click("NameBack");
  EXPECT_EQ(there.screen(), "title");
  there.click("SetSail");
  there.click("NameOther");
  there.write(code.substr(0, 3) + " " + code.substr(3, 3) + "-" + code.substr(6));
  EXPECT_EQ(there.screen(), "connect");
  EXPECT_EQ(there.account.state().me.name, "Anne Bonny");
}

TEST_F(NameCard, WithoutTheServiceHeSailsAsAGuest) {
  service.reset();
  Player& player = newcomer();
  player.click("SetSail");
  pass(2.0);
  EXPECT_EQ(player.screen(), "name");
  EXPECT_EQ(player.read("NameStatus"), "Can't reach the server");
  pass(2.0);
  EXPECT_EQ(player.screen(), "connect");
}

TEST_F(NameCard, FitsWhateverStandsOnIt) {
  for (const auto& [device, window] :
       {std::pair("desktop", engine::Vec2(1280.0f, 720.0f)), {"iphone", engine::Vec2(2400.0f, 1080.0f)}}) {
    Player& player = newcomer(device);
    player.display.window = window;
    const auto check = [&, its = device] {
      const SG& sg = player.game.menus().sg;
      EXPECT_EQ(engine::layout_faults(*player.game.menus().root().find("name"),
                                      {.text = 1.0 * sg.ipx(13.0), .tap = 1.0 * sg.ipx(48.0)}),
                std::vector<std::string>())
          << its;
    };
    player.click("SetSail");
    player.click("NameField");
    player.write("WWWWWWWWWWWWWWW#");
    EXPECT_EQ(player.read("NameStatus"), "Letters, numbers and spaces only");
    check();
    player.click("NameOther");
    check();
  }
}

TEST(FriendsWord, TellsFirstWhatWantsAnAnswer) {
  using enum Friend::State;
  AccountState account{.friends = {{"Anne", ON}, {"Mary", SEA}, {"Jack", OFF}}};
  EXPECT_EQ(friends_word(account), "2 online");
  account.requests_in = {"Juno", "Grisk", "Ferren"};
  account.invites = {{.from = "Anne"}};
  EXPECT_EQ(friends_word(account), "4 new");
  EXPECT_EQ(friends_word({}), "");
}

using Profiles = PartyEvening;

TEST_F(Profiles, LeadBackToWhereTheyWereOpened) {
  Player &anne = captain("Anne"), &mary = captain("Mary");
  befriend(anne, mary);
  EXPECT_EQ(anne.read("FriendsWord"), "1 online");
  anne.click("PlateProfile");
  EXPECT_EQ(anne.read("ProfileName"), "Anne");
  anne.click("Rename");
  anne.click("NameField");
  const std::string long_name = "Wilhelmina Worms";
  anne.write(long_name);
  EXPECT_EQ(anne.screen(), "profile");
  const auto is_whole = [&](std::string_view label) {
    const auto& name = dynamic_cast<SgLabel&>(*anne.find(label));
    return name.text() == long_name && name.natural_width() <= name.size().x + 1.0;
  };
  EXPECT_TRUE(is_whole("ProfileName"));
  anne.click("SgBack");
  EXPECT_TRUE(is_whole("CaptainName"));

  anne.click("PlateFriends");
  anne.click("Friend_Mary");
  anne.click("PROFILE");
  EXPECT_EQ(anne.read("ProfileName"), "Mary");
  EXPECT_FALSE(anne.button("Tab2").shown()) << "her account is her own";
  anne.click("SgBack");
  EXPECT_EQ(anne.screen(), "friends");
}

TEST_F(Profiles, CanBeLeftAndTriedAgainWithoutTheService) {
  Player& anne = captain("Anne");
  anne.click("PlateProfile");
  service.reset();
  streams.cut();
  pass(5.0);
  EXPECT_TRUE(anne.button("Tab1").disabled());
  EXPECT_TRUE(anne.button("Retry").shown());
  anne.click("SgBack");
  EXPECT_EQ(anne.read("FriendsWord"), "offline");
  anne.click("PlateProfile");
  open_service();
  anne.click("Retry");
  pass(1.0);
  EXPECT_FALSE(anne.button("Tab1").disabled());
  anne.click("Tab1");
  EXPECT_TRUE(anne.find("Ach_first_blood")->shown());
}

// Its folder was lost, and so its certificate.
TEST_F(Profiles, AnotherServiceInThePlaceOfTheOldOneIsNoneThatHeKnows) {
  Player& anne = captain("Anne");
  service.reset();
  streams.cut();
  std::filesystem::remove(folder + "/service.key");
  std::filesystem::remove(folder + "/service.pem");
  open_service();
  pass(5.0);
  anne.click("PlateProfile");
  const std::string words = "This isn't the server you know. Ask its host what to paste now.";
  EXPECT_EQ(anne.find("NoService")->find<engine::Label>("SgLabel")->text(), words);
  anne.click("SgBack");
  anne.click("SetSail");
  EXPECT_EQ(anne.told(), words);
}

TEST_F(Profiles, SayWhyNobodyStandsOnTheBoards) {
  Player& anne = captain("Anne");
  anne.click("PlateBoard");
  EXPECT_EQ(anne.read("Empty"), "Nobody is ranked yet. It takes 3 Battle Royales.");
}

TEST_F(Profiles, ANewDeviceIsToldOfOnce) {
  Player& here = captain("Anne");
  std::string code;
  here.account.ask(here.online, ask::LinkCode(), [&](const auto& answer) { code = answer->code; });
  pass(0.3);
  Player& there = players.emplace_back(*this);
  there.account.hold(true);
  pass(0.3);
  there.account.ask(ask::Redeem{.code = code});
  pass(0.5);
  EXPECT_EQ(here.told(), "New device linked");
  here.click("PlateProfile");
  EXPECT_TRUE(here.find("NewDevice")->shown()) << "it opens where that stands";
  here.click("SgBack");
  here.click("PlateProfile");
  EXPECT_FALSE(here.find("NewDevice")->shown());
}

}  // namespace
}  // namespace kav
