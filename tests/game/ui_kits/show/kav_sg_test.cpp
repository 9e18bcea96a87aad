#include "game/ui_kits/show/kav_sg.h"

#include <gtest/gtest.h>

#include "art/show/gallery/kav_sg_pages.h"
#include "engine/show/ui/layout_check.h"
#include "game/ui_kits/show/sg_backdrop.h"
#include "game/ui_kits/show/sg_chips.h"
#include "game/ui_kits/show/sg_controls.h"
#include "game/ui_kits/show/sg_layout.h"
#include "game/ui_kits/show/sg_marks.h"
#include "game/ui_kits/show/sg_motion.h"
#include "game/ui_kits/show/sg_rows.h"

namespace kav {
namespace {

using engine::Rect;
using engine::Vec2;

struct SgTest : ::testing::Test {
  const engine::Files files;
  engine::Fonts fonts;
  SG sg{files, fonts};
  engine::Ui ui;
  engine::Control& page = ui.layer(1);

  // So that a point is as many pixels.
  void scale(double k) { sg.setup({.size = Vec2(4000.0f), .phone = true, .point = k}); }
};

void expect_rect(const Rect& rect, const Rect& wanted) {
  EXPECT_NEAR(rect.pos.x, wanted.pos.x, 1e-3);
  EXPECT_NEAR(rect.pos.y, wanted.pos.y, 1e-3);
  EXPECT_NEAR(rect.size.x, wanted.size.x, 1e-3);
  EXPECT_NEAR(rect.size.y, wanted.size.y, 1e-3);
}

TEST_F(SgTest, ThePageFollowsTheScreen) {
  EXPECT_NEAR(sg.K(), 1920.0 / 1040.0, 1e-9);
  expect_rect(sg.page(), {{81.2308f, 70.1538f}, {1757.5385f, 939.6923f}});
  expect_rect(sg.generic_page(), sg.page());
  EXPECT_FALSE(sg.setup({}));

  EXPECT_FALSE(sg.setup({.size = {2560.0f, 1080.0f}}));  // as large, on a wider page
  EXPECT_NEAR(sg.page().end().x, 2560.0 - 81.2308, 1e-3);
  expect_rect(sg.generic_page(), {{401.2308f, 70.1538f}, {1757.5385f, 939.6923f}});

  EXPECT_TRUE(sg.setup(
      {.size = {1920.0f, 864.0f}, .safe = Rect{{60.0f, 0.0f}, {1800.0f, 800.0f}}, .phone = true, .point = 2.0}));
  EXPECT_EQ(sg.K(), 2.0);
  expect_rect(sg.page(), {{76.0f, 20.0f}, {1768.0f, 768.0f}});
  EXPECT_EQ(sg.fd(1.0, 2.0), 1.0);
}

TEST_F(SgTest, AScreenWithoutASizeHasAScale) {
  sg.setup({.size = Vec2(0.0f)});
  EXPECT_GT(sg.K(), 0.0);
  sg.setup({.safe = Rect{{0.0f, 0.0f}, {0.0f, 0.0f}}, .phone = true, .point = 2.0});
  EXPECT_EQ(sg.K(), 2.0);
}

TEST_F(SgTest, PointsBecomeWholePixels) {
  EXPECT_EQ(sg.whole(6.0), 11);
  scale(1.1);
  EXPECT_EQ(sg.ipx(50.0), 55);  // a hair more as a product
  scale(1.0);
  EXPECT_EQ(sg.ipx(0.1), 1);
  EXPECT_EQ(sg.border(0.0), 0);
  EXPECT_EQ(sg.border(0.2), 1);
}

TEST_F(SgTest, PicturesOfAnotherWindowsSizeAreNotKept) {
  const std::weak_ptr<const engine::Sprite> small = sg.sprites.get("g_back", 20.0);
  EXPECT_FALSE(small.expired());
  sg.setup({.size = {2560.0f, 1080.0f}});
  EXPECT_TRUE(small.expired());
}

TEST(FmtInt, GroupsDigits) {
  const std::pair<std::int64_t, std::string> cases[]{
      {0, "0"},
      {-5, "-5"},
      {999, "999"},
      {1000, "1,000"},
      {-1000, "-1,000"},
      {1234567, "1,234,567"},
      {std::numeric_limits<std::int64_t>::min(), "-9,223,372,036,854,775,808"}};
  for (const auto& [number, text] : cases) EXPECT_EQ(fmt_int(number), text);
}

TEST_F(SgTest, ATextTakesTheLargestRoleThatFits) {
  auto& label = page.make<SgLabel>(sg, "Saltbeard");
  const double wide = sg.text_width("Saltbeard", TextRole::HEAD) / sg.K();
  label.fit(wide + 1.0, {TextRole::TITLE, TextRole::HEAD, TextRole::SUB});
  EXPECT_EQ(label.role(), TextRole::HEAD);
  EXPECT_FALSE(label.layout().cut);

  label.fit(20.0, {TextRole::HEAD, TextRole::SUB});
  ui.frame(0.0);
  EXPECT_EQ(label.role(), TextRole::SUB);
  EXPECT_TRUE(label.layout().cut);
  EXPECT_NEAR(label.size().x, sg.px(20.0), 1.0);

  label.set_text("Al");
  label.fit(20.0, {TextRole::HEAD, TextRole::SUB});
  EXPECT_LT(label.min_size().x, sg.px(20.0));
}

TEST_F(SgTest, SharesSplitARowWhateverTheyHold) {
  auto& row = page.make<engine::Row>();
  row.place(Vec2(0.0f), {900.0f, 50.0f});
  auto& one = row.make<SgShare>(1.0);
  one.make<SgLabel>(sg, "A text that is much longer than its third of the row has room for, as names may be");
  auto& two = row.make<SgShare>(2.0);
  ui.frame(0.0);
  EXPECT_NEAR(one.size().x, 300.0, 0.5);
  EXPECT_NEAR(two.size().x, 600.0, 0.5);
}

TEST_F(SgTest, LabelsOfAllSizesStandOnOneLine) {
  auto& row = page.make<SgBaseRow>();
  const auto& large = row.make<SgLabel>(sg, "100", TextRole::HERO);
  const auto& small = row.make<SgLabel>(sg, "ships", TextRole::LAB);
  ui.frame(0.0);
  const auto baseline = [](const SgLabel& label) {
    return label.pos().y + label.style().font->ascent(label.style().size);
  };
  EXPECT_NEAR(baseline(large), baseline(small), 0.51);
  EXPECT_LE(small.rect().end().y, row.size().y);
}

TEST_F(SgTest, ButtonsAreLargeEnoughToTapOn) {
  for (const ButtonKind kind : {ButtonKind::PRIMARY, ButtonKind::FOAM, ButtonKind::ROW, ButtonKind::BACK}) {
    const auto& button = page.make<SgButton>(sg, "", ButtonLook{.kind = kind});
    EXPECT_GE(button.min_size().x, 89.0f);
    EXPECT_GE(button.min_size().y, 89.0f);
  }
  EXPECT_EQ(page.make<SgButton>(sg, "Set sail", ButtonLook{.kind = ButtonKind::PRIMARY, .xl = true}).min_size().y,
            sg.ipx(66.0));
  auto& tabs = page.make<SgTabs>(sg, std::vector<SgTabs::Tab>{{"A"}, {"B"}}, 0, SgTabs::Look{});
  EXPECT_EQ(tabs.tab(0).min_size().y, 89.0f);
  EXPECT_GE(page.make<SgChipButton>(sg, ChipItems{{.text = "+5"}}).min_size().y, 89.0f);
}

TEST_F(SgTest, OneTabIsChosen) {
  auto& tabs = page.make<SgTabs>(sg, std::vector<SgTabs::Tab>{{"A"}, {"B"}, {"C"}}, 1, SgTabs::Look{});
  std::vector<int> chosen;
  tabs.chosen.connect([&](int index) { chosen.push_back(index); });
  tabs.select(0);
  tabs.tab(2).press();
  tabs.tab(2).press();
  EXPECT_EQ(tabs.selected(), 2);
  EXPECT_EQ(chosen, std::vector<int>{2});
}

TEST_F(SgTest, ACardsGlassTellsItsState) {
  auto& card = page.make<SgCardButton>(sg);
  const auto glass = [&](const CardLook& look) {
    card.set_look(look);
    return card.glass();
  };
  EXPECT_EQ(glass({}).tint, SG::TINT);
  EXPECT_EQ(glass({.level = 3}).sheen, SG::LV_SHEEN[3]);
  EXPECT_EQ(glass({.level = 3, .light = DANGER_LIGHT}).sheen, DANGER_LIGHT);
  EXPECT_EQ(glass({.selected = true}).tint, SG::TINT_SEL);
  EXPECT_EQ(glass({.quiet = true}).sheen.a, 0.0f);
  EXPECT_GE(glass({.quiet = true, .tint = SG::WELL}).tint.a, 0.9f);
  card.set_toggle(true);
  card.set_down(true);
  EXPECT_EQ(glass({}).tint, SG::TINT_SEL);
  card.set_down(false);
  card.set_disabled(true);
  EXPECT_EQ(glass({}).sheen.a, 0.0f);
}

TEST_F(SgTest, TheFocusIsSeenOnWhatIsChosenAsWell) {
  const auto drawn = [&](const engine::Color& but) {
    ui.frame(0.0);
    const auto& vertices = ui.drawing().vertices;
    const engine::CanvasList::Paint ground(but);
    return std::ranges::count_if(vertices, [&](const auto& vertex) { return vertex.paint != ground; });
  };
  auto& tabs = page.make<SgTabs>(sg, std::vector<SgTabs::Tab>{{"A"}, {"B"}}, 0, SgTabs::Look{});
  for (const int index : {0, 1}) {
    tabs.select(index);
    ui.set_focus(nullptr);
    const auto chosen = drawn(SG::CREAM);
    tabs.tab(index).grab_focus();
    EXPECT_GT(drawn(SG::CREAM), chosen) << "a ring on cream has to be dark";
  }
  tabs.free();
  for (const CardLook& look : {CardLook{.rope = SG::CREAM}, CardLook{.selected = true, .cell = true}}) {
    auto& card = page.make<SgCardButton>(sg, look);
    const auto chosen = drawn({});
    card.set_look({.cell = look.cell});
    card.grab_focus();
    EXPECT_GT(drawn({}), chosen) << "what stands out for another reason looks like what has the focus";
    card.free();
  }
}

TEST_F(SgTest, OnlyAPlaceIsARank) {
  auto& chip = page.make<SgRankChip>(sg, "#37");
  EXPECT_TRUE(chip.label(0).visible());
  chip.set_text("6 / 10");
  EXPECT_FALSE(chip.label(0).visible());
  EXPECT_EQ(chip.label(1).text(), "6 / 10");
}

TEST_F(SgTest, AFriendsMarkStandsBehindANameOfAnyLength) {
  for (const auto& [text, is_cut] :
       {std::pair("Juno", false), {"Captain Fairweather of Brineholt and the Isles", true}}) {
    auto& row = page.make<SgListRow>(sg, RowTexts{.place = "4", .name = text, .value = "40"},
                                     SgListRow::Look{.friendly = true});
    row.set_size({sg.px(300.0), sg.px(30.0)});
    ui.frame(0.0);
    ui.frame(0.0);
    const auto& name = *row.find<SgLabel>("Captain");
    const engine::Rect mark = row.find("SgGlyph")->canvas_rect();
    EXPECT_NEAR(mark.pos.x - name.canvas_rect().end().x, sg.whole(5.0), 1.0);
    EXPECT_EQ(name.layout().cut, is_cut);
    EXPECT_LT(mark.end().x, row.find("Value")->canvas_rect().pos.x);
  }
}

TEST_F(SgTest, ThePinnedRowCutsWhatHasNoRoom) {
  const auto make = [this](std::string_view goal) -> const SgPinnedRow& {
    auto& row =
        page.make<SgPinnedRow>(sg, RowTexts{.place = "#37", .name = "Captain Fairweather of Brineholt", .value = "4"},
                               goal, SgPinnedRow::Look{});
    row.set_size({sg.px(300.0), sg.px(46.0)});
    return row;
  };
  const SgPinnedRow &row = make("1 to #36"), &leads = make("");
  ui.frame(0.0);
  const auto& name = *row.find<SgLabel>("Captain");
  EXPECT_TRUE(name.layout().cut);
  EXPECT_LE(name.canvas_rect().end().x, row.find("Value")->canvas_rect().pos.x);
  EXPECT_LE(row.size().x, sg.px(300.0) + 1.0);
  EXPECT_LE(leads.min_size().y, row.min_size().y);
  EXPECT_FALSE(leads.find("SgGlyph")->shown());
}

TEST_F(SgTest, ChipsAreCutWhenTheirRowIsTooShort) {
  auto& row = page.make<engine::Row>();
  const auto chip = [&](std::string_view text) { return &row.make<SgChip>(sg, ChipItems{{.text = text}}); };
  const std::array chips{chip("Captain Fairweather of Brineholt"), chip("Juno")};
  const float whole = chips[0]->min_size().x, small = chips[1]->min_size().x;

  EXPECT_TRUE(fit_chips(sg, chips, 1000.0, 80.0));
  EXPECT_EQ(chips[0]->min_size().x, whole);
  EXPECT_FALSE(fit_chips(sg, chips, 150.0, 80.0));  // though cut they would fit
  EXPECT_NEAR(chips[0]->min_size().x, sg.px(80.0), 1.0);
  EXPECT_EQ(chips[1]->min_size().x, small);
  EXPECT_TRUE(fit_chips(sg, chips, 1000.0, 80.0));
  EXPECT_EQ(chips[0]->min_size().x, whole);
}

TEST_F(SgTest, AListFadesWhereThereIsMore) {
  sg.frost = std::make_shared<engine::Material>("canvas/sg_frost");
  auto& scroll = page.make<SgScroll>(sg, SgScroll::Look{.fades = true});
  scroll.place(Vec2(0.0f), Vec2(200.0f));
  auto& content = scroll.area().make<engine::Control>();
  const auto fading_at = [&](float height, double value) {
    content.set_min_size({10.0f, height});
    ui.frame(0.0);
    scroll.area().scroll_to(value);
    return scroll.fading();
  };
  EXPECT_EQ(fading_at(1000.0f, 0.0), 1);
  EXPECT_EQ(fading_at(1000.0f, 300.0), 2);
  EXPECT_EQ(fading_at(1000.0f, 800.0), 1);
  EXPECT_EQ(fading_at(100.0f, 0.0), 0);
  sg.frost = nullptr;  // flat glass can't cover anything
  EXPECT_EQ(fading_at(1000.0f, 0.0), 0);
}

TEST_F(SgTest, APortholeShowsAnInitialOrAWholePlace) {
  const auto text_of = [&](const PortholeLook& look) {
    return page.make<SgPorthole>(sg, 52.0, look).find<SgLabel>("SgLabel")->text();
  };
  EXPECT_EQ(text_of({.text = "  saltbeard"}), "S");
  EXPECT_EQ(text_of({.text = "Öre"}), "Ö");
  EXPECT_EQ(text_of({.text = ""}), "");
  EXPECT_EQ(text_of({.text = "12", .medal = true}), "12");
}

TEST_F(SgTest, ANewCountEndsTheOldOne) {
  auto& wallet = page.make<SgLabel>(sg, "");
  count_to(ui, wallet, 0, 500);
  ui.frame(0.1);
  ui.frame(0.1);
  count_to(ui, wallet, 0, 40, 0.0);
  EXPECT_EQ(wallet.text(), "40");
  for (int i = 0; i < 10; ++i) ui.frame(0.1);
  EXPECT_EQ(wallet.text(), "40");
  count_to(ui, wallet, 0, 1234, 0.4, "+");
  for (int i = 0; i < 10; ++i) ui.frame(0.1);
  EXPECT_EQ(wallet.text(), "+1,234");
}

TEST_F(SgTest, WhatRisesTwiceEndsInItsPlace) {
  auto& card = page.make<engine::Control>();
  rise(ui, sg, {{&card}}, &page);
  ui.frame(0.05);
  ui.frame(0.05);
  rise(ui, sg, {{&card}}, &page);
  EXPECT_EQ(card.modulate.a, 0.0f);
  EXPECT_EQ(card.shift.y, sg.whole(16.0));
  for (int i = 0; i < 10; ++i) ui.frame(0.05);
  EXPECT_EQ(card.shift.y, 0.0f);
  EXPECT_EQ(card.modulate.a, 1.0f);
}

TEST_F(SgTest, WhatFollowsAFallIsDroppedWithItsOwner) {
  auto& owner = page.make<engine::Control>();
  auto& card = page.make<engine::Control>();
  int calls = 0;
  fall(ui, {&card}, owner, [&] { ++calls; });
  card.free();
  for (int i = 0; i < 5; ++i) ui.frame(0.1);
  EXPECT_EQ(calls, 1);
  fall(ui, {}, owner, [&] { ++calls; });
  owner.free();
  for (int i = 0; i < 5; ++i) ui.frame(0.1);
  EXPECT_EQ(calls, 1);
}

TEST_F(SgTest, GlassShowsABlurredFrameBehindIt) {
  auto& backdrop = page.make<SgBackdrop>(sg);
  backdrop.show(engine::Image(1920, 1080));
  ASSERT_TRUE(sg.frost);
  const auto& behind = std::get<engine::TextureRef>(sg.frost->params.entries().front().data);
  EXPECT_EQ(behind->image().width, 640);
  EXPECT_EQ(behind->image().height, 360);
  backdrop.show(engine::Image());
  EXPECT_FALSE(sg.frost);
}

TEST_F(SgTest, AStillComesOverTheOneBeforeWhichThenLeavesTheMemory) {
  auto& backdrop = page.make<SgBackdrop>(sg);
  const auto frame = [&](double seconds) {
    backdrop.frame(seconds);
    ui.frame(seconds);
    std::vector<const engine::Texture*> shown;
    for (const auto& batch : ui.drawing().batches) {
      for (const engine::TextureRef& picture : batch.pictures) shown.push_back(picture.get());
    }
    return shown;
  };
  backdrop.show("harbour");
  const auto first = frame(0.0);
  ASSERT_EQ(first.size(), 1u);
  backdrop.show("island");
  const auto both = frame(3.0);  // loading takes long on an old machine
  ASSERT_EQ(both.size(), 2u);
  EXPECT_EQ(both.front(), first.front());
  for (int i = 0; i < 10; ++i) frame(0.05);
  EXPECT_EQ(frame(0.0), std::vector{both.back()});
}

TEST_F(SgTest, OnlyALargeWindowGetsTheFineStill) {
  auto& backdrop = page.make<SgBackdrop>(sg);
  ui.tweens.motion = false;
  const auto width_shown = [&](const Vec2& window, std::string_view still) {
    ui.set_window(window);
    backdrop.show(still);
    ui.frame(0.0);
    return (*ui.drawing().batches.front().pictures.begin())->width();
  };
  EXPECT_EQ(width_shown({1920.0f, 1000.0f}, "ship"), 1920);
  EXPECT_EQ(width_shown({2560.0f, 1440.0f}, "ship"), 3840);  // the window has grown
  EXPECT_EQ(width_shown({2560.0f, 1440.0f}, "harbour"), 1920);
}

TEST_F(SgTest, EveryPageOfTheCatalogueFitsEveryScreen) {
  const std::pair<const char*, SG::Screen> screens[]{{"desktop", {}},
                                                     {"tablet", {.size = {1920.0f, 1440.0f}}},
                                                     {"wide", {.size = {2580.0f, 1080.0f}}},
                                                     {"phone", {.size = {2400.0f, 1080.0f}, .phone = true}}};
  for (const auto& [name, screen] : screens) {
    sg.setup(screen);
    ui.set_window(screen.size);
    for (const GalleryPage& gallery_page : gallery_pages()) {
      SCOPED_TRACE(fmt::format("{} on a {}", gallery_page.name, name));
      page.clear();
      gallery_page.build(sg, page);
      ui.frame(0.0);
      const auto* scroll = page.find<SgScroll>("Scroll");
      const engine::Control& content = scroll ? *scroll->area().children().front() : page;
      EXPECT_EQ(engine::layout_faults(content, {.text = 1.0 * sg.ipx(13.0), .tap = 1.0 * sg.ipx(48.0)}),
                std::vector<std::string>());
    }
  }
}

}  // namespace
}  // namespace kav
