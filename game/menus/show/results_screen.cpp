#include "game/menus/show/results_screen.h"

#include "game/menus/show/kav_ui.h"
#include "game/ui_kits/show/formats.h"
#include "game/ui_kits/show/sg_controls.h"
#include "game/ui_kits/show/sg_layout.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {
namespace {

using engine::Align;
using engine::Column;
using engine::Control;
using engine::Lie;
using engine::Row;
using engine::Sides;

// Points.
constexpr double GAP = 10.0, PLACE_WIDTH = 212.0, TOP_WIDTH = 240.0, ROW_HEIGHT = 40.0;
constexpr double PLACE_INNER = PLACE_WIDTH - 28.0, TOP_INNER = TOP_WIDTH - 24.0;

std::string_view ending(const PersonalCard& card) {
  if (card.victory) return "VICTORY!";
  constexpr std::array<std::string_view, 4> WORDS{"SUNK", "BOARDED", "LOST TO THE STORM", "WRECKED"};  // by Cause
  return WORDS[index_of(card.how.value_or(Cause::SUNK))];
}

std::string_view killer_words(const PersonalCard& card) {
  const Cause how = card.how.value_or(Cause::SUNK);
  if (how == Cause::STORM) return {};
  if (!card.killer) return how == Cause::WRECKED ? "Wrecked on the rocks" : "";
  return how == Cause::BOARDED ? "Boarded by" : how == Cause::WRECKED ? "Rammed by" : "Sunk by";
}

std::string place_text(int place) { return place > 0 ? fmt_int(place) : "—"; }

}  // namespace

std::vector<const ResultsRow*> top_captains(const Results& results) {
  std::vector<const ResultsRow*> rows;
  for (const ResultsRow& row : results.table) {
    if (rows.size() < 3 || row.id == results.my_id) rows.push_back(&row);
  }
  return rows;
}

void ResultsScreen::set(Results results) {
  _results = std::move(results);
  _revealed = false;
}

void ResultsScreen::build(Control& root) {
  MenuLayer& menus = _menus;
  SG& sg = menus.sg;
  root.pointer = engine::Pointer::STOP;
  root.make<SgScrim>(false, "ResultsDim").fill_parent();
  Control& page = make_page(root, sg, true);
  auto& columns = page.make<Row>(sg.whole(GAP), "Cols");
  columns.fill_parent();
  _columns = &columns;
  columns.make<engine::Panel>(Sides{}, "PlaceSlot").set_min_size({sg.px(PLACE_WIDTH), 0.0f});
  auto& middle = columns.make<Column>(sg.whole(GAP), "MidCol");
  middle.set_expand(1.0, 0.0);
  auto& right = columns.make<Column>(sg.whole(GAP), "RightCol");
  right.set_min_size({sg.px(TOP_WIDTH), 0.0f});
  right.make<engine::Panel>(Sides{}, "TopSlot").set_expand(0.0, 1.0);
  auto& buttons = right.make<Column>(sg.whole(GAP), "SgResultsButtons");
  buttons.make<SgButton>(sg, "PLAY AGAIN", ButtonLook{.kind = ButtonKind::PRIMARY}, "ResPrimary")
      .pressed.connect([&menus] { menus.play_again.emit(); });
  buttons.make<SgButton>(sg, "TITLE", ButtonLook{.kind = ButtonKind::GHOST, .on_water = true}, "ResGhost")
      .pressed.connect([&menus] { menus.quit_to_title.emit(); });
}

void ResultsScreen::fill() {
  for (const char* slot : {"PlaceSlot", "MidCol", "TopSlot"}) _columns->find(slot)->clear();
  add_place(*_columns->find("PlaceSlot"));
  if (_results.card.winner) add_winner(*_columns->find("MidCol"));
  if (!_results.table.empty()) add_captains(*_columns->find("TopSlot"));
  if (std::exchange(_revealed, true)) return;
  engine::Tweens& tweens = _menus.ui.tweens;
  tweens.start(*_number)
      .from(engine::Property::ALPHA, 0.0)
      .wait(0.1)
      .to(engine::Property::ALPHA, 1.0, 0.0)
      .then([&ui = _menus.ui, number = engine::Handle<>(*_number)] {
        if (number) slam(ui, *number.get());
      });
}

// --- the player's own end ------------------------------------------------------------------------------------------

void ResultsScreen::add_place(Control& slot) {
  SG& sg = _menus.sg;
  const PersonalCard& own = _results.card;
  auto& card = slot.make<SgCard>(
      sg, CardLook{.light = own.victory ? FOAM_LIGHT : DANGER_LIGHT, .pad = {14.0f, 13.0f, 14.0f, 10.0f}}, "Place");
  auto& column = card.body().make<Column>(sg.whole(4));
  const TagKind kind = own.victory ? TagKind::FOAM : TagKind::DANGER;
  column.make<SgTag>(sg, std::vector<TagPart>{{ending(own), TextRole::SUB}}, TagLook{.kind = kind})
      .set_lie(Lie::START, Lie::START);

  auto& place = column.make<Row>(sg.whole(2), "PlaceRow");
  place.set_lie(Lie::START, Lie::START);
  place.make<SgLabel>(sg, "#", TextRole::TITLE, SG::LAB).set_lie(Lie::START, Lie::START);
  place.make<SgLabel>(sg, place_text(own.place), TextRole::HERO_XL, SG::WHITE)
      .fit(PLACE_INNER - 24.0, {TextRole::HERO_XL, TextRole::HERO});
  _number = &place;

  auto& of = column.make<SgBaseRow>(sg.whole(6));
  of.make<SgLabel>(sg, fmt::format("of {}", fmt_int(own.total)), TextRole::TITLE, SG::LAB, TextLook{.as_typed = true});
  of.make<Spacer>();
  of.make<SgLabel>(sg, mode_row(own.mode).name, TextRole::LAB, SG::LAB);
  column.make<SgHairline>(sg);

  auto& grid = column.make<engine::Grid>(2, engine::Vec2(sg.whole(4), sg.whole(9)), "PlaceGrid");
  const auto add = [&](std::string_view words, std::string value, const engine::Color& color) {
    auto& cell = grid.make<Column>(sg.whole(3));
    cell.set_expand(1.0, 0.0);
    cell.make<SgLabel>(sg, value, TextRole::HEAD, color, TextLook{.as_typed = true});
    cell.make<SgLabel>(sg, words, TextRole::WORD, SG::LAB);
  };
  add("Ships sunk", fmt_int(own.eliminations), SG::WHITE);
  add("Time survived", fmt_time(own.time_s), SG::WHITE);
  add("Items looted", fmt_int(own.items), SG::WHITE);
  const int level = clamp_level(own.best_level);
  add("Best ship", fmt::format("Level {}", level), SG::LV_TEXT[static_cast<std::size_t>(level)]);
  column.make<Spacer>();
  add_killer(column);
}

void ResultsScreen::add_killer(Control& column) {
  SG& sg = _menus.sg;
  const PersonalCard& own = _results.card;
  const std::string_view words = own.victory ? "LAST SHIP AFLOAT!" : killer_words(own);
  if (words.empty()) return;
  auto& row = column.make<SgWell>(sg, 28.0, Sides{5.0f, 0.0f, 8.0f, 0.0f}).make<Row>(sg.whole(4), "ByText");
  const bool named = !own.victory && own.killer;
  const double words_pt = sg.text_width(words, TextRole::WORD) / sg.K();
  row.make<SgLabel>(sg, words, named ? TextRole::WORD : TextRole::NAME, own.victory ? SG::CREAM : SG::TXT)
      .fit(PLACE_INNER - 14.0, {named ? TextRole::WORD : TextRole::NAME, TextRole::WORD});
  if (!named) return;
  row.make<SgLabel>(sg, own.killer->name, TextRole::NAME, SG::TXT, TextLook{.as_typed = true}, "ByName")
      .fit(std::max(24.0, PLACE_INNER - 18.0 - words_pt), {TextRole::NAME, TextRole::WORD});
}

// --- the others ------------------------------------------------------------------------------------------------------

void ResultsScreen::add_winner(Control& slot) {
  SG& sg = _menus.sg;
  auto& card = slot.make<SgCard>(sg, CardLook{.quiet = true}, "CareerLine");
  auto& row = card.body().make<Row>(sg.whole(5), "WonBy");
  row.set_align(Lie::CENTER);
  row.make<SgLabel>(sg, "Won by", TextRole::NAME);
  row.make<SgLabel>(sg, _results.card.winner->name, TextRole::NAME, SG::CREAM, TextLook{.as_typed = true}, "LineName");
}

void ResultsScreen::add_captains(Control& slot) {
  SG& sg = _menus.sg;
  auto& card = slot.make<SgCard>(sg, CardLook{.pad = {12.0f, 10.0f, 12.0f, 10.0f}}, "Top");
  auto& column = card.body().make<Column>();
  auto& head = column.make<Row>(sg.whole(5), "TopHead");
  head.make<SgLabel>(sg, "Top captains", TextRole::LAB, SG::LAB).set_expand(1.0, 0.0);
  head.make<SgSprite>(sg, "skull", 20.0);
  const std::vector<const ResultsRow*> rows = top_captains(_results);
  for (const ResultsRow* row : rows) {
    if (row == rows.back() && rows.size() > 3) {
      column.make<SgLabel>(sg, "· · ·", TextRole::WORD, SG::FAINT, TextLook{}, "TopGap");
    } else if (row != rows.front()) {
      column.make<SgHairline>(sg);
    }
    add_captain(column, *row);
  }
}

void ResultsScreen::add_captain(Control& column, const ResultsRow& captain) {
  SG& sg = _menus.sg;
  const bool me = captain.id == _results.my_id;
  auto& row = column.make<Row>(sg.whole(5), me ? "MeRow" : fmt::format("TopRow_{}", captain.place));
  row.set_min_size({0.0f, static_cast<float>(sg.ipx(ROW_HEIGHT))});
  const std::string place = place_text(captain.place), kills = fmt_int(captain.kills);
  row.make<SgPorthole>(sg, 28.0, PortholeLook{.text = place, .medal = true, .cream = me}, "Medal")
      .set_lie(Lie::START, Lie::CENTER);
  const std::string_view tag = me ? "YOU" : captain.place == 1 ? "WON" : "";
  const double tag_pt = tag.empty() ? 0.0 : 40.0;
  row.make<SgLabel>(sg, captain.name, TextRole::NAME, me ? SG::CREAM : SG::TXT, TextLook{.as_typed = true}, "Name")
      .fit(TOP_INNER - 28.0 - 18.0 - 30.0 - 15.0 - tag_pt, {TextRole::NAME, TextRole::WORD});
  if (!tag.empty()) {
    const TagKind kind = me ? TagKind::CREAM : TagKind::PLAIN;
    row.make<SgTag>(sg, std::vector<TagPart>{{tag}}, TagLook{.kind = kind}).set_lie(Lie::START, Lie::CENTER);
  }
  row.make<Spacer>();
  row.make<SgLabel>(sg, kills, TextRole::SUB, SG::WHITE, TextLook{.align = Align::CENTER, .width = 18.0}, "Sunk");
  row.make<SgLevelChip>(sg, clamp_level(captain.best_level)).set_lie(Lie::START, Lie::CENTER);
}

}  // namespace kav
