#include "game/menus/show/kav_ui.h"

#include <gtest/gtest.h>

#include "game/ui_kits/show/sg_controls.h"

namespace kav {
namespace {

// With one button, and a note of how often it was left.
struct Sheet final : MenuScreen {
  explicit Sheet(MenuLayer& menus, bool popup = false) : MenuScreen(menus), is_over(popup) {}

  void build(engine::Control& root) override {
    if (is_over) root.make<SgScrim>(true).fill_parent();
    auto& back = root.make<SgButton>(_menus.sg, "OK", ButtonLook{.leads_back = true}, "Ok");
    back.pressed.connect([this] { _menus.back(); });
  }
  void close() override { ++closed; }
  bool is_popup() const override { return is_over; }
  bool needs_account() const override { return this_needs_account; }

  const bool is_over;
  bool this_needs_account = false;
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
  Sheet& question = menus.add<Sheet>(ScreenKey::OFFER, true);
};

TEST_F(MenuStack, BackLeadsDownScreenByScreen) {
  menus.show(ScreenKey::TITLE);
  menus.show_over(ScreenKey::SETTINGS);
  EXPECT_FALSE(seen(ScreenKey::TITLE));
  menus.show_over(ScreenKey::OFFER);
  EXPECT_TRUE(seen(ScreenKey::SETTINGS)) << "below the popup";
  EXPECT_FALSE(seen(ScreenKey::TITLE));
  EXPECT_TRUE(menus.back());
  EXPECT_EQ(question.closed, 1);
  EXPECT_EQ(settings.closed, 0);
  EXPECT_TRUE(menus.back());
  EXPECT_EQ(menus.current_screen(), ScreenKey::TITLE);
  EXPECT_FALSE(menus.back()) << "the game decides";

  menus.show_over(ScreenKey::SETTINGS);
  menus.show_over(ScreenKey::OFFER);
  menus.show_over(ScreenKey::TITLE);
  EXPECT_EQ(menus.current_screen(), ScreenKey::TITLE);
  EXPECT_FALSE(menus.back()) << "a way that comes back to where it began is no longer than it was";
  EXPECT_EQ(settings.closed, 2);
}

TEST_F(MenuStack, APopupEndsWithWhateverIsShownNextUnlessThatContinuesIt) {
  std::string ended;
  const auto popup = [&](std::string_view id, bool continues = false) {
    return Popup{.id = id,
                 .buttons = {{.text = "YES", .press = [&ended] { ended += "yes "; }}, {.text = "NO"}},
                 .continues = continues,
                 .closed = [&ended, id] { (ended += id) += " "; }};
  };
  menus.show(ScreenKey::TITLE);
  menus.ask(popup("a"));
  menus.ask(popup("b"));
  EXPECT_EQ(ended, "a ");
  menus.ask(popup("c", true));
  menus.ask(popup("d", true));
  EXPECT_EQ(ended, "a ") << "what b began goes on";
  menus.popup().finish("b");
  EXPECT_TRUE(menus.popup().is_open("d")) << "an answer to what is gone closes nothing";
  dynamic_cast<engine::Button&>(*menus.root().find("YES")).press();
  EXPECT_EQ(ended, "a d b c yes ");
  EXPECT_EQ(menus.current_screen(), ScreenKey::TITLE);

  ended.clear();
  menus.ask(popup("e"));
  menus.show_over(ScreenKey::SETTINGS);
  EXPECT_EQ(ended, "e ");
  EXPECT_TRUE(menus.back());
  EXPECT_EQ(menus.current_screen(), ScreenKey::TITLE);
}

TEST_F(MenuStack, APopupThatComesUnbiddenCantBePressedByMistake) {
  int pressed = 0;
  menus.show(ScreenKey::TITLE);
  menus.ask(
      {.id = "invite", .buttons = {{.text = "JOIN", .press = [&] { ++pressed; }}}, .lock_s = Popup::ASKS_UNBIDDEN});
  engine::InputEvent enter{.kind = engine::InputEvent::Kind::KEY, .key = engine::Key::ENTER, .down = true};
  EXPECT_TRUE(menus.handle(enter));
  EXPECT_TRUE(menus.back());
  EXPECT_EQ(menus.current_screen(), ScreenKey::POPUP);
  menus.frame(0.7);
  EXPECT_FALSE(menus.handle(enter));
  ui.handle(enter);
  enter.down = false;
  ui.handle(enter);
  EXPECT_EQ(pressed, 1);
}

TEST_F(MenuStack, NewsCanBeReadHoweverSoonItFollowsOther) {
  const auto told = [this] {
    const auto* const label = menus.root().find("News")->find<engine::Label>("SgLabel");
    return label ? label->text() : "";
  };
  menus.show(ScreenKey::TITLE);
  for (const std::string news : {"Anne joined the party", "Mary joined the party"}) {
    menus.tell(news);
    menus.frame(2.0);
    EXPECT_EQ(told(), news);
  }
  menus.frame(2.0);
  EXPECT_EQ(told(), "");
}

TEST_F(MenuStack, AFrozenMatchStandsBehindItsScreenAndPopupsInThatSize) {
  const auto freeze = [this] {
    menus.freeze(engine::Image(16, 9));
    EXPECT_TRUE(menus.hides_match());
  };
  menus.show(ScreenKey::TITLE);
  freeze();
  menus.ask({.buttons = {{.text = "YES"}}});
  EXPECT_TRUE(menus.hides_match());
  menus.back();
  EXPECT_TRUE(menus.hides_match());
  ui.set_window({900.0f, 1600.0f});
  EXPECT_FALSE(menus.hides_match());
  freeze();
  menus.show(ScreenKey::SETTINGS);
  EXPECT_FALSE(menus.hides_match());
}

TEST_F(MenuStack, WithoutAnAccountWhatNeedsItCloses) {
  settings.this_needs_account = true;
  menus.show(ScreenKey::TITLE);
  menus.leave_account();
  EXPECT_EQ(title.closed, 0);
  menus.show_over(ScreenKey::SETTINGS);
  menus.show_over(ScreenKey::OFFER);
  menus.leave_account();
  EXPECT_EQ(menus.current_screen(), ScreenKey::TITLE);
  EXPECT_EQ(settings.closed, 1);
}

TEST_F(MenuStack, WhatIsBeingWrittenOutlastsTheWindowsSize) {
  struct Letter final : MenuScreen {
    using MenuScreen::MenuScreen;
    void build(engine::Control& root) override { field = &root.make<engine::TextField>("", "Letter"); }
    void fill() override { field->set_text("Dear"); }
    engine::TextField* field = nullptr;
  };
  const auto& letter = menus.add<Letter>(ScreenKey::NAME);
  menus.show(ScreenKey::NAME);
  letter.field->edit(true);
  letter.field->set_text("Dear Ann");
  letter.field->select(4, 4);
  ui.set_window({1000.0f, 700.0f});
  EXPECT_EQ(letter.field->text(), "Dear Ann");
  EXPECT_EQ(letter.field->caret(), 4);
  EXPECT_EQ(ui.writing(), letter.field);
}

TEST_F(MenuStack, APressSoundsOnceWhereverItLeads) {
  std::vector<std::string> heard;
  menus.sound.connect([&](std::string_view name) { heard.emplace_back(name); });
  menus.show(ScreenKey::TITLE);
  menus.show_over(ScreenKey::OFFER);
  dynamic_cast<engine::Button&>(*menus.root().find(word(ScreenKey::OFFER))->find("Ok")).press();
  EXPECT_EQ(menus.current_screen(), ScreenKey::TITLE);
  EXPECT_EQ(heard, std::vector<std::string>{"ui_back"});
}

}  // namespace
}  // namespace kav
