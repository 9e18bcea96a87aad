#include "game/menus/show/kav_ui.h"

#include <gtest/gtest.h>

#include "game/ui_kits/show/sg_controls.h"

namespace kav {
namespace {

// With one button, and a note of how often it was left.
struct Sheet final : MenuScreen {
  Sheet(MenuLayer& menus, bool popup = false, std::optional<ScreenKey> before = {})
      : MenuScreen(menus), is_over(popup), goes_on(before) {}

  void build(engine::Control& root) override {
    if (is_over) root.make<SgScrim>(true).fill_parent();
    auto& back = root.make<SgButton>(_menus.sg, "OK", ButtonLook{.leads_back = true}, "Ok");
    back.pressed.connect([this] { _menus.back(); });
  }
  void close() override { ++closed; }
  bool is_popup() const override { return is_over; }
  bool continues(ScreenKey popup) const override { return popup == goes_on; }

  const bool is_over;
  const std::optional<ScreenKey> goes_on;
  int closed = 0;
};

struct MenuStack : testing::Test {
  bool seen(ScreenKey key) { return menus.root().find(word(key))->visible(); }

  const engine::Files no_pictures{"/nowhere"};
  engine::Fonts fonts;
  MenuAssets assets{no_pictures, fonts};
  engine::Ui ui;
  MenuLayer menus{ui, assets, "desktop"};
  Sheet& title = menus.add<Sheet>(ScreenKey::TITLE);
  Sheet& settings = menus.add<Sheet>(ScreenKey::SETTINGS);
  Sheet& question = menus.add<Sheet>(ScreenKey::LEAVE, true);
  Sheet& answer = menus.add<Sheet>(ScreenKey::QUIT, true, ScreenKey::LEAVE);
  Sheet& other = menus.add<Sheet>(ScreenKey::CONTROLS, true);
};

TEST_F(MenuStack, BackLeadsDownScreenByScreen) {
  menus.show(ScreenKey::TITLE);
  menus.show_over(ScreenKey::SETTINGS);
  EXPECT_FALSE(seen(ScreenKey::TITLE));
  menus.show_over(ScreenKey::LEAVE);
  EXPECT_TRUE(seen(ScreenKey::SETTINGS)) << "below the popup";
  EXPECT_FALSE(seen(ScreenKey::TITLE));
  EXPECT_TRUE(menus.back());
  EXPECT_EQ(question.closed, 1);
  EXPECT_EQ(settings.closed, 0);
  EXPECT_TRUE(menus.back());
  EXPECT_EQ(menus.current_screen(), ScreenKey::TITLE);
  EXPECT_FALSE(menus.back()) << "the game decides";

  menus.show_over(ScreenKey::SETTINGS);
  menus.show_over(ScreenKey::LEAVE);
  menus.show_over(ScreenKey::TITLE);
  EXPECT_EQ(menus.current_screen(), ScreenKey::TITLE);
  EXPECT_FALSE(menus.back()) << "a way that comes back to where it began is no longer than it was";
  EXPECT_EQ(settings.closed, 2);
}

TEST_F(MenuStack, APopupThatAnotherReplacesIsClosedUnlessThatContinuesIt) {
  menus.show(ScreenKey::TITLE);
  menus.show_over(ScreenKey::LEAVE);
  menus.show_over(ScreenKey::CONTROLS);
  EXPECT_EQ(question.closed, 1);
  menus.show_over(ScreenKey::LEAVE);
  EXPECT_EQ(other.closed, 1);

  menus.show_over(ScreenKey::QUIT);
  EXPECT_EQ(question.closed, 1) << "what it began goes on";
  EXPECT_FALSE(seen(ScreenKey::LEAVE));
  EXPECT_TRUE(seen(ScreenKey::TITLE));
  EXPECT_TRUE(menus.back());
  EXPECT_EQ(question.closed, 2);
  EXPECT_EQ(answer.closed, 1);
  EXPECT_EQ(menus.current_screen(), ScreenKey::TITLE);

  menus.show_over(ScreenKey::LEAVE);
  menus.show_over(ScreenKey::QUIT);
  menus.hide_all();
  EXPECT_EQ(question.closed, 3);
  EXPECT_EQ(title.closed, 1);
}

TEST_F(MenuStack, APressSoundsOnceWhereverItLeads) {
  std::vector<std::string> heard;
  menus.sound.connect([&](std::string_view name) { heard.emplace_back(name); });
  menus.show(ScreenKey::TITLE);
  menus.show_over(ScreenKey::LEAVE);
  dynamic_cast<engine::Button&>(*menus.root().find(word(ScreenKey::LEAVE))->find("Ok")).press();
  EXPECT_EQ(menus.current_screen(), ScreenKey::TITLE);
  EXPECT_EQ(heard, std::vector<std::string>{"ui_back"});
}

}  // namespace
}  // namespace kav
