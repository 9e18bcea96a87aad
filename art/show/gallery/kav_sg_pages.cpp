/*
 * Builds the gallery's pages from fixed sample texts and numbers: the whole kit of controls, a
 * dialog, friends, touch settings, the shop and a season. Each builder gets the SG and a screen,
 * and hangs controls on it with make, which returns the new child; nesting such calls makes the
 * tree. The kit page is split among the add_ helpers, which append to one scrolled column, so the
 * order of their calls is the order on the page. No state is kept between builders, and
 * gallery_pages hands out the table of them.
 */
#include "art/show/gallery/kav_sg_pages.h"

#include "game/account/shop.h"
#include "game/ui_kits/show/sg_backdrop.h"
#include "game/ui_kits/show/sg_controls.h"
#include "game/ui_kits/show/sg_layout.h"
#include "game/ui_kits/show/sg_rows.h"
#include "game/ui_kits/show/sg_shop.h"
#include "game/ui_kits/show/sg_time.h"

namespace kav {
namespace {

using engine::Align;
using engine::Box;
using engine::Column;
using engine::Control;
using engine::Flow;
using engine::Lie;
using engine::Panel;
using engine::Row;
using engine::Sides;
using engine::Vec2;

// Captains who don't exist, from short names to the longest.
constexpr std::array<std::string_view, 16> CAPTAINS{
    "Saltbeard",       "Marrow",  "Quill",          "Brineholt", "Tamsin",
    "Corvin",          "Halyard", "Ottoline",       "Grisk",     "Pellwick",
    "Thornaby",        "Vesper",  "Mary Hawkridge", "Juno",      "Captain Fairweather",
    "Bosun Applegarth"};

// Makes the wrapping container that most helpers fill. The one gap serves both directions, since a
// Vec2 made from a single number has it in both parts.
Flow& flow(SG& sg, Control& in, double gap = 8.0) { return in.make<Flow>(Vec2(sg.whole(gap))); }

// A titled card with things that wrap.
Flow& shelf(SG& sg, Control& in, std::string_view title, double gap = 8.0, const Sides& pad = {12, 10, 12, 10}) {
  // The card's name is built from the title, such as Shelf_Party, so shelves on one page are told
  // apart as long as their titles differ.
  auto& card = in.make<SgCard>(sg, CardLook{.pad = pad}, fmt::format("Shelf_{}", title));
  // The gap under the title follows the card's top padding but never falls below 8: a pad.top of
  // 10 would give 6, so 8 is taken, while one of 22 gives 18.
  auto& column = card.body().make<Column>(sg.whole(std::max(8.0, pad.top - 4.0)));
  column.make<SgLabel>(sg, title, TextRole::LAB, SG::LAB);
  return flow(sg, column, gap);
}

// Shows the buttons in two wrapping groups, first the large ones with the title, then the small
// ones with tabs, chips and a pill. Many are drawn in their on_water look here; add_controls shows
// the kinds that lie in a card.
void add_buttons(SG& sg, Control& page) {
  auto& large = flow(sg, page, 10.0);
  large.make<SgButton>(sg, "Set sail", ButtonLook{.kind = ButtonKind::PRIMARY, .xl = true, .width = 204.0});
  large.make<SgButton>(sg, "Practice", ButtonLook{.on_water = true, .width = 204.0});
  large.make<SgButton>(sg, "Join", ButtonLook{.kind = ButtonKind::PRIMARY, .width = 96.0});
  // Disabled is a state of the button and not part of its ButtonLook, so it is set on the control
  // that make returns.
  large.make<SgButton>(sg, "Leader sets sail", ButtonLook{.kind = ButtonKind::PRIMARY}).set_disabled(true);
  large.make<SgButton>(sg, "Dark", ButtonLook{.kind = ButtonKind::DARK, .width = 96.0});
  large.make<SgTitle>(sg, "Choose yer battle");

  auto& small = flow(sg, page);
  small.make<SgButton>(sg, "Back", ButtonLook{.kind = ButtonKind::BACK});
  small.make<SgButton>(sg, "Settings",
                       ButtonLook{.icon = "gear", .role = TextRole::SMALL, .pad = 10.0, .on_water = true});
  small.make<SgButton>(sg, "Quit", ButtonLook{.kind = ButtonKind::GHOST, .role = TextRole::SMALL, .on_water = true});
  small.make<SgButton>(sg, "Leave", ButtonLook{.kind = ButtonKind::DANGER, .on_water = true});
  // The number after the tabs is the index of the chosen one, counted from 0: here it is Stats,
  // and in the next tabs the 1 means Locker.
  small.make<SgTabs>(sg, std::vector<SgTabs::Tab>{{"Stats"}, {"Achievements 12 / 30"}, {"Account"}}, 0,
                     SgTabs::Look{.on_water = true});
  small.make<SgTabs>(sg, std::vector<SgTabs::Tab>{{"Shop", "bag"}, {"Locker", "chest"}}, 1,
                     SgTabs::Look{.on_water = true});
  // The dot goes in front of the text through the chip inside the button, which is handed
  // ownership of it by the unique_ptr.
  small.make<SgChipButton>(sg, ChipItems{{.text = "US East"}}, ChipLook{.on_water = true})
      .chip()
      .lead(std::make_unique<SgDot>(sg));
  small.make<SgChip>(sg, ChipItems{{.glyph = "flag", .text = "BATTLE ROYALE"}}, ChipLook{.on_water = true});
  small.make<SgPill>(sg, "Battle Royale");
}

void add_cards(SG& sg, Control& page) {
  auto& cards = flow(sg, page, 10.0);
  // The look is taken by value so that every sample can get the same padding and size, while a
  // caller names only what sets its card apart. A pad or size given by a caller would be
  // overwritten.
  const auto add = [&](std::string_view word, CardLook look) {
    look.pad = Sides::all(4.0f);
    look.size = {56.0f, 52.0f};
    cards.make<SgCard>(sg, look).body().make<SgLabel>(sg, word, TextRole::TAG, SG::LAB,
                                                      TextLook{.align = Align::CENTER});
  };
  add("Card", {});
  for (int level = 1; level <= 4; ++level) add(fmt::format("Lv {}", level), {.level = level});
  add("You", {.selected = true});
  add("Lost", {.light = DANGER_LIGHT});
  add("Won", {.light = FOAM_LIGHT});
  add("Tile", {.sheen = false, .weight = 0.7});
  add("Quiet", {.quiet = true});
  add("Popup", {.popup = true});
}

// Two shelves: buttons, a field and toggles as they look in a card, then a row of settings, where
// each label is followed by the control it belongs to. Because a shelf wraps, only the order of
// the calls keeps the pairs together.
void add_controls(SG& sg, Control& page) {
  auto& row = shelf(sg, page, "In a card");
  row.make<SgButton>(sg, "Add");
  row.make<SgButton>(sg, "Invite", ButtonLook{.kind = ButtonKind::ROW});
  row.make<SgButton>(sg, "Accept", ButtonLook{.kind = ButtonKind::FOAM});
  row.make<SgButton>(sg, "No", ButtonLook{.kind = ButtonKind::GHOST});
  row.make<SgButton>(sg, "Kick", ButtonLook{.kind = ButtonKind::DANGER, .role = TextRole::SMALL});
  row.make<SgButton>(sg, "Invited", ButtonLook{.kind = ButtonKind::ROW}).set_disabled(true);
  row.make<SgButton>(sg, "Quiet").set_quiet(true);
  row.make<SgField>(sg, "Name or code").set_min_size({sg.px(170.0), sg.ipx(48.0)});
  row.make<SgToggle>(sg, false);
  row.make<SgToggle>(sg, true);

  auto& settings = shelf(sg, page, "Settings", 14.0);
  settings.make<SgLabel>(sg, "Graphics quality", TextRole::NAME);
  settings.make<SgTabs>(sg, std::vector<SgTabs::Tab>{{"Auto"}, {"Low"}, {"Medium"}, {"High"}}, 2,
                        SgTabs::Look{.small = true});
  settings.make<SgLabel>(sg, "Control opacity", TextRole::NAME);
  // The slider starts at 70, and the 70% in the label after it is plain text that isn't tied to
  // it. Change the two together.
  settings.make<SgSlider>(sg, 20.0, 100.0, 1.0, 70.0).set_min_size({sg.px(145.0), sg.ipx(48.0)});
  settings.make<SgLabel>(sg, "70%", TextRole::SMALL, SG::FOAM, TextLook{.align = Align::END, .width = 34.0});
}

void add_chips(SG& sg, Control& page) {
  auto& row = shelf(sg, page, "Chips and tags");
  row.make<SgChip>(sg, ChipItems{{.glyph = "ship", .text = "100 SHIPS"}});
  row.make<SgChip>(sg, ChipItems{{.glyph = "clock", .text = "55 min"}});
  row.make<SgChip>(sg, ChipItems{{.glyph = "hourglass", .text = "sails in 0:31", .color = SG::FOAM}});
  row.make<SgRankChip>(sg, "#37", true);
  row.make<SgRankChip>(sg, "#52");
  row.make<SgRankChip>(sg, "6 / 10");
  row.make<SgTag>(sg, "You");
  row.make<SgTag>(sg, "New", TagLook{.kind = TagKind::PLAIN});
  // One list of parts feeds both tags below, so the WELL and LEVEL kinds can be compared with the
  // same words in them.
  const std::vector<TagPart> lead{{"+6", TextRole::SMALL}, {"Lead", TextRole::LAB}};
  row.make<SgTag>(sg, lead, TagLook{.kind = TagKind::WELL});
  row.make<SgTag>(sg, lead, TagLook{.kind = TagKind::LEVEL});
  for (int level = 1; level <= 4; ++level) row.make<SgLevelChip>(sg, level);
  // One move of each sign, so that both directions of the mark are seen.
  row.make<SgMoveMark>(sg, 3);
  row.make<SgMoveMark>(sg, -2);

  auto& party = shelf(sg, page, "Party");
  party.make<SgChip>(sg, ChipItems{{.text = "Your code  KQ7T-4MZP"}}, ChipLook{.height = 48.0});
  // Makes a chip with a porthole in front. The same `cream` goes to both, so they can't differ in
  // colour scheme, and the porthole gets the whole name as its text, not an initial picked here.
  const auto captain = [&](std::string_view who, double most, bool cream) {
    auto& chip =
        party.make<SgChipButton>(sg, ChipItems{{.text = who}}, ChipLook{.height = 48.0, .cream = cream, .most = most});
    chip.chip().lead(std::make_unique<SgPorthole>(sg, 32.0, PortholeLook{.text = who, .cream = cream}));
  };
  captain(CAPTAINS[0], 160.0, true);
  // The longest name of the list, with a smaller `most` than the chip before it: 110 against 160.
  captain(CAPTAINS[14], 110.0, false);
  party.make<SgChipButton>(sg, ChipItems{{.text = "+5"}});
  party.make<SgAddSlot>(sg);
  party.make<SgAddSlot>(sg, true);
  party.make<SgTag>(sg, "Sunk", TagLook{.kind = TagKind::DANGER, .big = true});
  party.make<SgTag>(sg, "Victory!", TagLook{.kind = TagKind::FOAM, .big = true});
  party.make<SgLabel>(sg, "482 1907 335", TextRole::BTN_XL, SG::CREAM, TextLook{.tabular = true});
}

void add_portholes(SG& sg, Control& page) {
  auto& row = shelf(sg, page, "Portholes", 12.0, {12, 10, 12, 16});
  const auto add = [&](double size, const PortholeLook& look) { row.make<SgPorthole>(sg, size, look); };
  // Comparing doubles with == is sound here, as 42.0 is the same literal in the list and in the
  // test. Just the second of the four sizes comes out cream.
  for (const double size : {52.0, 42.0, 34.0, 26.0}) add(size, {.text = CAPTAINS[0], .cream = size == 42.0});
  add(56.0, {.text = "1", .medal = true, .win = true});
  add(46.0, {.text = "2", .medal = true});
  add(34.0, {.text = "3", .medal = true});
  add(26.0, {.text = "12", .medal = true});
  // The level picks both the picture and the look, so level 3 shows ship_l3 in the look of level
  // 3. Pictures ship_l1 to ship_l4 have to exist.
  for (int level = 1; level <= 4; ++level) add(52.0, {.image = fmt::format("ship_l{}", level), .level = level});
  add(56.0, {.image = "ship_l2", .glow = true});
  add(52.0, {.image = "g_ship"});
}

void add_badges(SG& sg, Control& page) {
  constexpr std::array<std::string_view, 4> EMBLEMS{"cannon_l1", "skull", "trophy", "ship_l4"};
  auto& row = shelf(sg, page, "Badges", 9.0, {10, 9, 10, 9});
  // Every state with every tier, three times four, makes twelve cells: first the four tiers in ON,
  // then in PROGRESS, then in OFF.
  for (const BadgeState state : {BadgeState::ON, BadgeState::PROGRESS, BadgeState::OFF}) {
    for (int tier = 1; tier <= 4; ++tier) {
      auto& cell = row.make<SgCardButton>(sg, CardLook{.cell = true, .pad = {}, .size = {55.0f, 60.0f}});
      cell.set_toggle(true);
      // Tiers count from 1 and the emblems from 0, hence the minus 1: tier 1 shows cannon_l1 and
      // tier 4 shows ship_l4. All cells get the same progress of 0.62, whatever their state, and
      // is_new holds for a single one of the twelve, tier 1 in ON.
      cell.body().make<SgBadge>(sg, 46.0,
                                BadgeLook{.tier = tier,
                                          .state = state,
                                          .emblem = std::string(EMBLEMS[static_cast<std::size_t>(tier - 1)]),
                                          .progress = 0.62,
                                          .is_new = tier == 1 && state == BadgeState::ON});
    }
  }

  auto& sizes = shelf(sg, page, "Badges, large and small", 30.0, {26, 22, 26, 26});
  // The parent is a parameter because the badges go to two places, the shelf itself and the row of
  // tiny ones. Where no progress is given it is 0.5, as for the sword and the rifle.
  const auto add = [&sg](Control& in, double size, int tier, BadgeState state, std::string emblem,
                         double progress = 0.5) {
    in.make<SgBadge>(sg, size,
                     BadgeLook{.tier = tier, .state = state, .emblem = std::move(emblem), .progress = progress});
  };
  add(sizes, 84.0, 4, BadgeState::ON, "crown");
  add(sizes, 88.0, 2, BadgeState::ON, "chest");
  add(sizes, 84.0, 3, BadgeState::PROGRESS, "barrel", 0.4);
  add(sizes, 84.0, 1, BadgeState::OFF, "anchor");
  auto& column = sizes.make<Column>(sg.whole(12.0));
  // Asks for a width only. The zero leaves the height to what the column holds.
  column.set_min_size({sg.px(170.0), 0.0f});
  auto& tiny = column.make<Row>(sg.whole(12.0));
  add(tiny, 26.0, 1, BadgeState::PROGRESS, "sword");
  add(tiny, 26.0, 2, BadgeState::PROGRESS, "rifle");
  add(tiny, 26.0, 3, BadgeState::ON, "flag");
  add(tiny, 26.0, 4, BadgeState::ON, "hourglass");
  auto& meters = column.make<Row>(sg.whole(8.0));
  meters.make<SgMeter>(sg, 0.4);
  meters.make<SgMeter>(sg, 0.76, SG::LV_TEXT[3]);
  column.make<SgKdBar>(sg, 96.0, 34.0);
}

void add_modes(SG& sg, Control& page) {
  // The panel is there for the margins around the cards, since a flow made by this helper has gaps
  // but no padding.
  auto& row = flow(sg, page.make<Panel>(sg.sides({4, 8, 14, 0})), 22.0);
  // Makes a card with a ship beside its name and count, and returns it, so that a caller can hang
  // more on it. `pressed` only sets the button down; the tick is the caller's to add.
  const auto add = [&](std::string_view ship, std::string_view name, std::string_view ships,
                       bool pressed) -> SgCardButton& {
    auto& card = row.make<SgCardButton>(sg, CardLook{.size = {170.0f, 84.0f}});
    card.set_toggle(true);
    card.set_down(pressed);
    auto& parts = card.body().make<Row>(sg.whole(8.0));
    parts.make<SgSprite>(sg, ship, 56.0);
    auto& column = parts.make<Column>(sg.whole(2.0));
    column.set_align(Lie::CENTER);
    column.make<SgLabel>(sg, name, TextRole::HEAD, SG::WHITE);
    auto& count = column.make<SgBaseRow>(sg.whole(4.0));
    count.make<SgLabel>(sg, ships, TextRole::TITLE);
    count.make<SgLabel>(sg, "Ships", TextRole::LAB, SG::LAB);
    return card;
  };
  // The tick is made on the card and not in the row inside its body, so it takes no place beside
  // the ship and the words. The pointer of the wins card below is hung the same way.
  add("ship_l3", "Royale", "100", true).make<SgTick>(sg);
  add("ship_l1", "Quick", "30", false);
  auto& wins = row.make<SgCardButton>(sg, CardLook{.level = SG::WIN_LEVEL, .size = {124.0f, 84.0f}});
  auto& words = wins.body().make<Column>(sg.whole(2.0));
  words.make<SgLabel>(sg, "Wins", TextRole::TITLE, SG::CREAM);
  words.make<SgLabel>(sg, "1st place", TextRole::LAB, SG::LV_TEXT[4]);
  wins.make<SgPointer>(sg);
}

void add_lists(SG& sg, Control& page) {
  auto& row = flow(sg, page.make<Panel>(sg.sides({4, 0, 4, 0})), 12.0);
  auto& card = row.make<SgCard>(sg, CardLook{.pad = Sides::all(3.0f), .size = {354.0f, 150.0f}}, "KitListCard");
  auto& column = card.body().make<Column>();
  // The head and the rows under it must have the same column width, 52 here and in the loop, or
  // the numbers won't stand under their headings.
  column.make<SgListRow>(sg, RowTexts{.place = "#", .name = "1,842 captains", .columns = {"Matches"}, .value = "Wins"},
                         SgListRow::Look{.head = true, .widths = {.column = 52.0}});
  auto& list = column.make<SgScroll>(sg, SgScroll::Look{.fades = true}, "KitList");
  // The list grows downward to take the height that the head leaves in the card of fixed size. Its
  // twelve rows are there to be scrolled.
  list.set_expand(0.0, 1.0);
  auto& rows = list.area().make<Column>();
  constexpr std::array<int, 4> MOVES{0, 2, -1, 0};
  // Row i gets captain i + 1, which leaves out Saltbeard, who has the pinned rows, and reaches
  // index 12 of 16. Places run from 4 to 15, matches from 151 down to 74 and wins from 40 down to
  // 18. More than 15 rows would read past the names.
  for (int i = 0; i < 12; ++i) {
    const std::string place = std::to_string(4 + i), matches = std::to_string(151 - 7 * i),
                      wins = std::to_string(40 - 2 * i);
    // The moves repeat every four rows, so row 5 takes MOVES[1], which is 2. The texts of the
    // numbers are named locals and so outlive this call. Friendly are the rows of Quill, Ottoline
    // and Mary Hawkridge.
    rows.make<SgListRow>(sg,
                         RowTexts{.place = place,
                                  .name = CAPTAINS[static_cast<std::size_t>(i + 1)],
                                  .columns = {matches},
                                  .value = wins,
                                  .moved = MOVES[static_cast<std::size_t>(i % 4)]},
                         SgListRow::Look{.friendly = i == 1 || i == 6 || i == 11, .widths = {.column = 52.0}});
  }
  auto& pinned = row.make<Column>(sg.whole(12.0));
  pinned.set_min_size({sg.px(330.0), 0.0f});
  // The same captain in two cases: here with a rank and a move, and below still on the way to one,
  // where the place reads 6 / 10 and the line tells of the 4 that are left.
  pinned.make<SgPinnedRow>(sg,
                           RowTexts{.place = "#37", .name = CAPTAINS[0], .columns = {"38"}, .value = "4", .moved = 2},
                           "1 to #36", SgPinnedRow::Look{});
  pinned.make<SgPinnedRow>(sg, RowTexts{.place = "6 / 10", .name = CAPTAINS[0], .columns = {"6"}, .value = "0"},
                           "4 more Battle Royales", SgPinnedRow::Look{});
}

// Fills one scroll with all the samples. The helpers only ever append to the column, so a new one
// can be put in anywhere without touching the others.
void build_kit(SG& sg, Control& screen) {
  auto& page = screen.make<SgScroll>(sg, SgScroll::Look{.bleed = {6, 6, 6, 2}}, "Scroll");
  page.place(sg.page().pos, sg.page().size);
  auto& column = page.area().make<Column>(sg.whole(14.0));
  add_buttons(sg, column);
  add_cards(sg, column);
  add_controls(sg, column);
  add_chips(sg, column);
  add_portholes(sg, column);
  add_badges(sg, column);
  add_modes(sg, column);
  add_lists(sg, column);
}

// A dialog, over a screen that it dims.
void build_dialog(SG& sg, Control& screen) {
  auto& row = screen.make<Row>(sg.whole(10.0));
  row.place(sg.page().pos);
  row.make<SgButton>(sg, "Back", ButtonLook{.kind = ButtonKind::BACK});
  row.make<SgTitle>(sg, "Friends");
  // Made after the row that it dims and before the popup that must stay bright. Keep this order of
  // the three.
  screen.make<SgScrim>(true);
  auto& popup = screen.make<SgPopup>(sg, std::make_unique<SgPorthole>(sg, 52.0, PortholeLook{.text = CAPTAINS[0]}));
  popup.head().make<SgLabel>(sg, "Leave the party?", TextRole::TITLE, SG::WHITE);
  popup.head().make<SgLabel>(sg, CAPTAINS[0], TextRole::WORD, SG::LAB);
  popup.column().make<SgLabel>(sg, "The others sail on without you. You can come back as long as their code holds.",
                               TextRole::LINE, SG::LAB, TextLook{.lines = 0});
  popup.column().make<SgField>(sg, "Say why, if you like");
  auto& buttons = popup.column().make<Row>(sg.whole(10.0));
  // Both buttons expand with the same weight and only sideways, so they share out the width that
  // is left in the row evenly.
  buttons.make<SgButton>(sg, "Stay").set_expand(1.0, 0.0);
  buttons.make<SgButton>(sg, "Leave", ButtonLook{.kind = ButtonKind::DANGER}).set_expand(1.0, 0.0);
}

// The shop at night.
void build_shop(SG& sg, Control& screen) {
  SgShopArt art(sg);
  auto& column = screen.make<Column>(sg.whole(12.0));
  column.place(sg.page().pos, sg.page().size);
  auto& bar = column.make<Row>(sg.whole(10.0));
  bar.make<SgButton>(sg, "Back", ButtonLook{.kind = ButtonKind::BACK});
  bar.make<SgTitle>(sg, "Shop");
  // An empty control that takes all the spare width, which pushes the balance to the far end of
  // the bar. The price line in each stall does the same before its time tag.
  bar.make<Control>().set_expand(1.0, 0.0);
  bar.make<SgBalance>(sg, 12000);

  auto& stalls = column.make<Row>(sg.whole(12.0));
  for (const Look theme : {Look::CLASSIC, Look::KRAKEN, Look::DAVY_JONES}) {
    // The last argument is true for the middle stall alone, so one card is seen in that state
    // between two that aren't.
    auto& card = stalls.make<SgCardButton>(sg, night_look({}, theme, theme == Look::KRAKEN));
    card.set_expand(1.0, 0.0);
    auto& inside = card.body().make<Column>(sg.whole(8.0));
    // The level comes from the theme's number in its enum, and it sets both the picture and the
    // price. A theme numbered 1 gives level 3, a picture ending in _ship_l3.png and a price of 550
    // * 3 = 1650. Renumbering the themes would therefore change which pictures are asked for.
    const auto level = 2 + static_cast<int>(theme);
    const std::string_view look = word(theme);
    const engine::SpriteRef ship = art.get(fmt::format("stills/{}_ship_l{}.png", look, level));
    inside.make<SgStage>(art, SgStage::Look{.themes = {theme}, .pictures = {ship}})
        .set_min_size({0.0f, sg.px(sg.fd(96.0, 170.0))});
    auto& line = inside.make<Row>(sg.whole(8.0));
    // The flag is set for Davy Jones alone, while the time tag below reads GONE for every theme
    // but the Kraken.
    line.make<SgPriceTag>(sg, 550 * level, theme, theme == Look::DAVY_JONES);
    line.make<Control>().set_expand(1.0, 0.0);
    line.make<SgTimeTag>(sg, theme == Look::KRAKEN ? "6 d 23 h" : "GONE");
  }

  auto& buying = flow(sg, column, 12.0);
  buying.make<SgBuyButton>(sg, "Buy", 1650);
  // The two numbers add up to 1650, the price on the button before it, so the samples tell one
  // story.
  buying.make<SgNeedLine>(sg, 1250, 400).set_min_size({sg.px(230.0), 0.0f});
  for (int level = 1; level <= 4; ++level) buying.make<SgLevelButton>(sg, level, level == 3);
  buying.make<SgNewMark>(sg);
  buying.make<SgHuntChip>(sg, "2 / 3");
  buying.make<SgHuntChip>(sg, "#37", "The Hunt");
}

// Gives a builder a column that scrolls within the generic page, where build_kit uses the plain
// one. The column belongs to the tree under the screen, so the reference holds for as long as that
// tree does.
Column& scrolled(SG& sg, Control& screen) {
  auto& scroll = screen.make<SgScroll>(sg, SgScroll::Look{.bleed = {6, 6, 6, 6}}, "Scroll");
  const engine::Rect page = sg.generic_page();
  scroll.place(page.pos, page.size);
  return scroll.area().make<Column>(sg.whole(12.0));
}

// A friend in each state that one can be in.
void build_friends(SG& sg, Control& screen) {
  // One line of the list. The views point at literals or at CAPTAINS, which last for the whole
  // run. An empty glyph or status means that there is none, and the colour also tells
  // build_friends whether the friend is away.
  struct Friend {
    std::string_view section, name, glyph, status;
    engine::Color color;
    std::vector<std::pair<std::string_view, ButtonKind>> buttons;
  };
  // Friends of one section have to stand together, because the loop below puts in a heading
  // whenever the section changes.
  const std::array friends{
      Friend{"REQUESTS", CAPTAINS[9], "", "", SG::DIM, {{"ACCEPT", ButtonKind::FOAM}, {"NO", ButtonKind::ROW}}},
      Friend{"REQUESTS",
             CAPTAINS[12],
             "",
             "invites you",
             SG::CREAM,
             {{"JOIN", ButtonKind::FOAM}, {"NO", ButtonKind::ROW}}},
      Friend{"REQUESTS", CAPTAINS[10], "", "sent", SG::DIM, {{"CANCEL", ButtonKind::ROW}}},
      Friend{"ONLINE", CAPTAINS[1], "flag", "in your party", SG::CREAM, {{"KICK", ButtonKind::DANGER}}},
      Friend{"ONLINE", CAPTAINS[3], "anchor", "in harbour", SG::HARBOUR, {{"INVITE", ButtonKind::ROW}}},
      Friend{"ONLINE", CAPTAINS[5], "ship", "at sea", SG::SEA, {}},
      Friend{"OFFLINE", CAPTAINS[14], "", "", SG::FAINT, {}},
      Friend{"BLOCKED", CAPTAINS[11], "", "", SG::FAINT, {{"UNBLOCK", ButtonKind::ROW}}},
  };
  auto& column = scrolled(sg, screen);
  std::string_view section;
  for (const Friend& one : friends) {
    // Stores the new section and compares the old one with it in a single step. It starts empty,
    // so the first friend gets the heading REQUESTS, the next two get none and the fourth gets
    // ONLINE. A section split in two would have its heading twice.
    if (std::exchange(section, one.section) != one.section) column.make<SgPill>(sg, one.section);
    // FAINT is given to the offline and the blocked, so it stands for being away: it makes the
    // card quiet and the name faint.
    const bool away = one.color == SG::FAINT;
    auto& tile = column.make<SgCardButton>(
        sg, CardLook{.quiet = away, .sheen = false, .weight = 0.7, .pad = {7, 0, 3, 0}, .size = {0.0f, 54.0f}});
    auto& row = tile.body().make<Row>(sg.whole(8.0));
    row.make<SgPorthole>(sg, 34.0, PortholeLook{.text = one.name, .cream = one.glyph == "flag"});
    auto& words = row.make<Column>();
    // The words take the spare width, so the buttons line up at the far end whatever the length of
    // the name.
    words.set_expand(1.0, 0.0);
    words.set_align(Lie::CENTER);
    words.make<SgLabel>(sg, one.name, TextRole::NAME, away ? SG::FAINT : SG::TXT);
    // Without a status there is no second line, and the name alone is centred. A status may lack a
    // glyph, as "invites you" does, and then it starts with its text.
    if (!one.status.empty()) {
      auto& line = words.make<Row>(sg.whole(4.0));
      if (!one.glyph.empty()) line.make<SgGlyph>(sg, one.glyph, 12.0, one.color);
      line.make<SgLabel>(sg, one.status, TextRole::WORD, one.color);
    }
    for (const auto& [word, kind] : one.buttons) row.make<SgButton>(sg, word, ButtonLook{.kind = kind});
  }
}

void build_touch(SG& sg, Control& screen) {
  // `chosen` is an index into `choices`, counted from 0, and has to be below their number: for
  // Haptics, 2 is Full.
  struct Setting {
    std::string_view label;
    std::vector<SgTabs::Tab> choices;
    int chosen;
  };
  const std::array settings{Setting{"Layout", {{"Right-handed"}, {"Left-handed"}}, 0},
                            Setting{"Button size", {{"S"}, {"M"}, {"L"}}, 1},
                            Setting{"Aim assist", {{"Off"}, {"Standard"}, {"Strong"}}, 1},
                            Setting{"Haptics", {{"Off"}, {"Light"}, {"Full"}}, 2},
                            Setting{"Helm", {{"Floating"}, {"Fixed"}}, 0},
                            Setting{"Spyglass", {{"Toggle"}, {"Hold"}}, 0},
                            Setting{"Stage labels", {{"Auto"}, {"Always"}, {"Never"}}, 0},
                            Setting{"Camera auto-recentre", {{"Off"}, {"5 s"}, {"8 s"}}, 1}};
  auto& card = scrolled(sg, screen).make<SgCard>(sg);
  auto& column = card.body().make<Column>(sg.whole(4.0));
  for (const Setting& setting : settings) {
    auto& row = column.make<Row>(sg.whole(10.0));
    // The label takes the spare width, which puts the tabs of all the rows at the same far edge
    // though they differ in width.
    row.make<SgLabel>(sg, setting.label, TextRole::NAME).set_expand(1.0, 0.0);
    row.make<SgTabs>(sg, setting.choices, setting.chosen, SgTabs::Look{.small = true});
  }
}

// What the shop tells of a season's time and its hunt, and looks in their light.
void build_season(SG& sg, Control& screen) {
  SgShopArt art(sg);
  auto& column = scrolled(sg, screen);
  // The counterpart of `shelf` for this page, with the night look on the card. It adds to the
  // column above and returns the flow inside, ready to be filled.
  const auto night_shelf = [&](std::string_view title) -> Flow& {
    auto& card = column.make<SgCard>(sg, night_look({}, Look::KRAKEN));
    auto& inside = card.body().make<Column>(sg.whole(10.0));
    inside.make<SgLabel>(sg, title, TextRole::LAB, SG::LAB);
    return flow(sg, inside, 14.0);
  };
  auto& tags = night_shelf("Time tags");
  // Read as seconds, these stand at the edges where the wording can change: 20 days, a second less
  // than 7 days, exactly 2 days and a second less, then a second short of a day, of an hour and of
  // a minute, and nothing at all.
  for (const std::int64_t left : {1728000, 604799, 172800, 172799, 86399, 3599, 59, 0}) {
    tags.make<SgTimeTag>(sg, fmt_left(left, "2026-11-30"));
  }
  auto& hunt = night_shelf("Hunt");
  for (const std::string_view text : {"0 / 3", "7 / 20", "#37"}) hunt.make<SgHuntChip>(sg, text);
  hunt.make<SgHuntChip>(sg, "#37", "The Hunt");

  auto& windows = night_shelf("Door windows");
  for (const Look theme : {Look::KRAKEN, Look::DAVY_JONES, Look::CLASSIC}) {
    // All the windows are equally high, and the Kraken's is wider, 232 against 123. Rounding comes
    // after the scaling by px, so that the size is in whole pixels.
    windows.make<SgDoorWindow>(sg, art, sg.sprites.get("ship_l3", 256.0), theme)
        .set_min_size(glm::round(Vec2(sg.px(theme == Look::KRAKEN ? 232.0 : 123.0), sg.px(123.0))));
  }
}

// The name shown and the builder stand side by side. A new page needs only an entry here, and its
// place in the table is its place in the span.
constexpr std::array PAGES{GalleryPage{"KIT", build_kit},         GalleryPage{"DIALOG", build_dialog},
                           GalleryPage{"FRIENDS", build_friends}, GalleryPage{"TOUCH", build_touch},
                           GalleryPage{"SHOP", build_shop},       GalleryPage{"SEASON", build_season}};

}  // namespace

std::span<const GalleryPage> gallery_pages() { return PAGES; }

}  // namespace kav
