// What a captain does with his account, by what he presses.

#include <regex>

#include "tests/game/stage/show/party_evening.h"
#include "tests/service/browser.h"

namespace kav {
namespace {

struct AccountPopups : PartyEvening {
  AccountPopups() { clock.set_unix_seconds(1.8e9); }  // or every device would be a new one

  // Before his account.
  Player& sits_down(const std::string& name) {
    Player& player = captain(name);
    open_account(player);
    return player;
  }
  static void open_account(Player& player) {
    player.click("PlateProfile");
    player.click("Tab2");
  }
  // What of the screen in front reads like that; "": nothing.
  static std::string find_text(const engine::Control& below, const std::regex& pattern) {
    for (const auto& child : below.children()) {
      const auto* const label = dynamic_cast<const engine::Label*>(child.get());
      if (label && label->visible() && std::regex_match(label->text(), pattern)) return label->text();
      if (std::string found = find_text(*child, pattern); !found.empty()) return found;
    }
    return "";
  }
  static std::string find_text(const Player& player, const std::string& pattern) {
    return find_text(*player.game.menus().root().find(player.screen()), std::regex(pattern));
  }
  std::string browse(const std::string& form) {
    return service::browse(streams, ACCOUNTS, endpoint(), platform.pages.back(), form, [this] { pass(0.05); });
  }
};

TEST_F(AccountPopups, NobodyIsDeletedByMistake) {
  Player& anne = sits_down("Anne");
  anne.click("Delete");
  for (int i = 0; i < 4; ++i) anne.press(engine::Key::ENTER);
  EXPECT_TRUE(anne.account.state().has_captain()) << "hammering on a key keeps him";
  if (anne.screen() == "profile") anne.click("Delete");

  service.reset();
  anne.click("DELETE");
  pass(5.0);
  EXPECT_TRUE(anne.account.state().has_captain());
  EXPECT_EQ(anne.screen(), "popup");
  open_service();
  for (int i = 0; i < 60 && !anne.account.state().is_signed_in; ++i) pass(1.0);
  anne.click("DELETE");
  EXPECT_FALSE(anne.account.state().has_captain());
  EXPECT_EQ(anne.screen(), "title");
}

TEST_F(AccountPopups, ADeviceIsLinkedByACode) {
  Player &anne = sits_down("Anne"), &mary = sits_down("Mary");
  anne.click("LinkDevice");
  anne.click("SHOW A CODE");
  const std::string code = find_text(anne, "\\d{3} \\d{3} \\d{4}");
  EXPECT_NE(code, "");
  mary.click("LinkDevice");
  mary.click("ENTER A CODE");
  mary.write("123 456 7890");
  EXPECT_NE(find_text(mary, "Wrong code"), "");
  mary.click("CLOSE");

  mary.click("LinkDevice");
  mary.click("ENTER A CODE");
  mary.write(code);
  EXPECT_NE(find_text(mary, "USE CAPTAIN ANNE HERE\\?"), "");
  EXPECT_NE(find_text(mary, "Mary will be deleted."), "");
  EXPECT_EQ(mary.account.state().me.name, "Mary");
  mary.click("Replace");
  EXPECT_EQ(mary.account.state().me.name, "Anne");
  EXPECT_EQ(mary.screen(), "profile");
  EXPECT_EQ(anne.account.state().me.devices, 2);

  anne.click("DONE");
  anne.click("SignOut");
  anne.click("SIGN OUT");
  EXPECT_EQ(anne.told(), "Done");
  EXPECT_EQ(anne.account.state().me.devices, 1);
  EXPECT_FALSE(mary.account.state().has_captain());
}

TEST_F(AccountPopups, APageSavesACaptainAndBringsHimBack) {
  Player &anne = sits_down("Anne"), &mary = sits_down("Mary");
  const std::string provider = anne.account.state().sign_in.offered->at(0),
                    form = "name=anne&password=r%26m-r%26m-r%26m";
  anne.click("SignIn_" + provider);
  pass(0.3);
  const std::string digits = service::digits_in(browse(form));
  pass(2.2);
  anne.write(digits == "000000" ? "000001" : "000000");
  EXPECT_NE(find_text(anne, "That code doesn't match. Check the website."), "");
  anne.write(digits);
  EXPECT_EQ(anne.told(), "Saved with " + provider);
  EXPECT_EQ(anne.account.state().sign_in.linked, std::vector{provider});

  mary.click("SignIn_" + provider);
  pass(0.3);
  mary.click("CANCEL");
  EXPECT_FALSE(mary.account.state().sign_in.flow);
  EXPECT_EQ(mary.screen(), "profile");
  mary.click("SignIn_" + provider);
  pass(0.3);
  std::string again = service::digits_in(browse(form));
  pass(2.2);
  mary.write(again);
  mary.click("USE THAT CAPTAIN");
  again = service::digits_in(browse(form));
  pass(2.2);
  mary.write(again);
  mary.click("Replace");
  EXPECT_EQ(mary.account.state().me.name, "Anne");
}

}  // namespace
}  // namespace kav
