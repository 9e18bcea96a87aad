#include "game/menus/show/board_screen.h"

#include "game/menus/show/career.h"
#include "game/ui_kits/show/sg_backdrop.h"
#include "game/ui_kits/show/sg_layout.h"
#include "game/ui_kits/show/sg_rows.h"

namespace kav {
namespace {

using engine::Align;
using engine::Column;
using engine::Lie;
using engine::Row;
using engine::Sides;

constexpr double HEAD_PT = 56.0;  // from the top of the page to the boards
constexpr std::size_t ON_PODIUM = 3;
const engine::Color& WIN_TEXT = SG::LV_TEXT[4];

struct Headings {
  std::string_view name, emblem, value;
  std::vector<std::string_view> columns;
};
const Headings& headings_of(Ranking board) {
  static const engine::ByKind<Ranking, Headings> ROWS{{{"WINS", "trophy", "Wins", {"Matches"}},
                                                       {"SHIPS SUNK", "skull", "Sunk", {"K/D"}},
                                                       {"CAPTAIN RANKING", "captain", "Rating", {"Wins", "K/D"}}}};
  return ROWS[board];
}

std::int64_t value_of(const Leaderboard::Row& captain, Ranking board) {
  return ByRanking{captain.wins, captain.sunk, captain.rating}[board];
}

// The player's own line, which may be missing on the board.
Leaderboard::Row row_of(const Standing& me) {
  return {.wins = me.wins, .sunk = me.sunk, .rating = me.rating.value_or(0), .matches = me.matches, .kd100 = me.kd100};
}

std::vector<std::string> columns_of(const Leaderboard::Row& captain, Ranking board) {
  if (board == Ranking::WINS) return {fmt_int(captain.matches)};
  if (board == Ranking::SUNK) return {kd_text(captain.kd100)};
  return {fmt_int(captain.wins), kd_text(captain.kd100)};
}

// What stands behind a captain's number.
std::string record_of(const Leaderboard::Row& captain, Ranking board) {
  const auto count = [](std::int64_t n, std::string_view one) {
    return fmt::format("{} {}{}", fmt_int(n), one, n == 1 ? "" : one == "match" ? "es" : "s");
  };
  if (board == Ranking::WINS) return count(captain.matches, "match");
  const std::string kd = "K/D " + kd_text(captain.kd100);
  return board == Ranking::SUNK ? kd : count(captain.wins, "win") + " · " + kd;
}

RowWidths widths_of(const SG& sg, Ranking board) {
  const double column = board == Ranking::WINS ? sg.fd(68, 84) : board == Ranking::SUNK ? sg.fd(40, 58) : sg.fd(37, 48);
  return {.place = sg.fd(24, 30), .move = sg.fd(28, 32), .column = column, .value = sg.fd(62, 64)};
}

std::vector<std::string_view> views(const std::vector<std::string>& texts) { return {texts.begin(), texts.end()}; }

}  // namespace

std::string goal_line(const Leaderboard& board, const Standing& me, Ranking which) {
  const auto missing = [&](const Leaderboard::Goal& goal) {
    return fmt_int(std::max<std::int64_t>(1, difference(goal.value, value_of(row_of(me), which))));
  };
  if (board.top) return fmt::format("{} to TOP {}", missing(*board.top), fmt_int(board.top->place));
  if (board.next) return fmt::format("{} to #{}", missing(*board.next), fmt_int(board.next->place));
  if (me.places[which] > 0) return "";
  if (me.need > 1) return fmt::format("{} more Battle Royales", me.need);
  return me.need == 1 || me.idle ? "1 more Battle Royale" : "";
}

// --- which board

void BoardScreen::refresh() {
  const AccountState& state = _cabin.state();
  const bool has_any = std::ranges::any_of(state.boards, &std::optional<KnownBoard>::has_value);
  _boards->set_visible(state.is_signed_in || has_any);
  _no_service->refresh(!_boards->visible());
  _offline->set_visible(!state.is_signed_in && has_any);
  _advice->set_visible(_board == Ranking::RATING && !_offline->visible());

  const auto& known = state.boards[_board];
  const Leaderboard board = known ? known->board : Leaderboard();
  for (const Ranking tab : engine::ALL<Ranking>) fill_tab(tab);
  fill_podium(board);
  fill_list(board);
  fill_own(board);

  _refused = _refused && state.is_signed_in;
  if (!_refused) ask();
}

void BoardScreen::ask() {
  bool& asked = _asked[_board];
  if (!_cabin.is_signed_in() || asked || _cabin.account.is_fresh(_board)) return;
  asked = true;
  _cabin.account.ask(*this, ask::GetBoard{_board}, [this, &asked](const auto& answer) {
    asked = false;
    if (answer) return;
    _refused = true;
    if (_menus.current_screen() == ScreenKey::BOARDS) _cabin.tell_refusal(Errand::QUIET, answer.error());
  });
}

void BoardScreen::choose(Ranking board) {
  _refused = false;
  if (board != std::exchange(_board, board)) _scroll->area().scroll_to(0.0);
  refresh();
}

std::string_view BoardScreen::first_focus() const {
  return _boards->visible() ? std::string_view(_tabs[index_of(_board)].card->name) : "Retry";
}

// As this board has it, so that it agrees with the list.
const std::optional<Standing>& BoardScreen::standing() const {
  const auto& known = _cabin.state().boards[_board];
  return known && known->board.me ? known->board.me : _cabin.state().me.standing;
}

// --- the page

void BoardScreen::build(engine::Control& root) {
  SG& sg = _menus.sg;
  root.make<SgScrim>(false).fill_parent();
  engine::Control& page = make_page(root, sg);
  Row& bar = make_bar(_menus, page, "LEADERBOARD");
  const auto add_chip = [&](std::string_view glyph, std::string_view text) -> SgChip& {
    auto& chip = bar.make<SgChip>(sg, ChipItems{{.glyph = glyph, .text = text}}, ChipLook{.on_water = true});
    chip.set_lie(Lie::START, Lie::CENTER);
    return chip;
  };
  add_chip("flag", "Battle Royale");
  bar.make<Spacer>();
  _advice = &add_chip("helm", "Win more · Sink more · Get sunk less");
  _offline = &bar.make<SgPill>(sg, NO_SERVICE, PillLook{}, "Offline");
  _no_service = &page.make<NoServiceCard>(_cabin);

  const double gap = sg.whole(sg.fd(9, 11));
  auto& columns = page.make<Row>(gap, "Boards");
  columns.fill_parent({0.0f, static_cast<float>(sg.px(HEAD_PT)), 0.0f, 0.0f});
  _boards = &columns;
  auto& rail = columns.make<Column>(gap, "Rail");
  _tabs.clear();
  for (const Ranking board : engine::ALL<Ranking>) add_tab(rail, board);
  _podium = &columns.make<Column>(gap, "Podium");
  _podium->set_min_size({sg.px(sg.fd(206, 272)), 0.0f});

  auto& right = columns.make<Column>(gap, "Right");
  right.set_expand(1.0, 0.0);
  auto& card = right.make<SgCard>(sg, CardLook{.pad = Sides::all(3.0f)}, "List");
  card.set_expand(0.0, 1.0);
  auto& list = card.body().make<Column>();
  _head = &list.make<engine::Panel>(Sides{}, "Head");
  _scroll = &list.make<SgScroll>(sg, SgScroll::Look{.fades = true}, "Captains");
  _scroll->set_expand(0.0, 1.0);
  _scroll->area().step = sg.px(sg.fd(30, 37));
  _rows = &_scroll->area().make<Column>();
  _own = &right.make<engine::Panel>(Sides{}, "Own");
  _rising = {{&rail}, {_podium}, {&right}};
}

void BoardScreen::add_tab(engine::Control& rail, Ranking board) {
  SG& sg = _menus.sg;
  const bool is_first = board == Ranking::WINS;
  const CardLook look{
      .level = is_first ? SG::WIN_LEVEL : 0,
      .halo = true,
      .size = {static_cast<float>(sg.fd(140, 182)), static_cast<float>(sg.fd(0, is_first ? 172 : 128))}};
  auto& card = rail.make<SgCardButton>(sg, look, fmt::format("Board_{}", RANKING_WORDS[board]));
  if (sg.phone()) card.set_expand(0.0, is_first ? 4.0 : 3.0);
  card.pressed.connect([this, board] { choose(board); });
  auto& pointer = card.make<SgPointer>(sg);
  pointer.shift.x = -sg.whole(4.0);  // clear of the podium
  _tabs.push_back({&card, &pointer});
}

void BoardScreen::fill_tab(Ranking board) {
  SG& sg = _menus.sg;
  const auto& [card, pointer] = _tabs[index_of(board)];
  const bool is_open = board == _board, is_first = board == Ranking::WINS;
  CardLook look = card->look();
  look.selected = is_open;
  card->set_look(look);
  pointer->set_visible(is_open);
  if (is_open) _scroll->area().set_neighbour(engine::Way::LEFT, *card);

  card->body().clear();
  auto& emblem = card->body().make<SgSprite>(sg, headings_of(board).emblem, is_first ? sg.fd(50, 62) : sg.fd(30, 46));
  emblem.set_free_standing(true);
  const auto in = static_cast<float>(sg.px(8.0));
  emblem.place_at({1.0f, 0.0f}, {-in, in}, engine::Vec2(0.0f));
  emblem.set_grow({-1.0f, 1.0f});
  auto& column = card->body().make<Column>(sg.whole(2.0));
  const TextRole role = is_first ? TextRole::TITLE : TextRole::SUB;
  auto& name =
      column.make<SgLabel>(sg, headings_of(board).name, role, is_open ? SG::CREAM : SG::TXT, TextLook{}, "Name");
  name.fit(sg.fd(84, 110), {role}, 2);
  name.set_lie(Lie::START, Lie::START);
  if (is_first) column.make<SgLabel>(sg, "1st place", TextRole::LAB, WIN_TEXT);
  column.make<Spacer>();
  auto& own = column.make<SgBaseRow>(sg.whole(6.0));
  own.make<SgLabel>(sg, "You", TextRole::WORD, SG::LAB);
  const std::optional<Standing>& me = standing();
  own.make<SgLabel>(sg, me ? place_text(*me, board) : std::string(DASH), TextRole::HEAD, SG::CREAM, TextLook{},
                    "Place");
}

// --- the best

void BoardScreen::fill_podium(const Leaderboard& board) {
  _podium->clear();
  const auto place = [&](std::size_t i) { return i < board.rows.size() ? board.rows[i] : Captain(); };
  add_first(place(0), board.rows.size() > 1 ? difference(value_of(place(0), _board), value_of(place(1), _board)) : 0);
  for (std::size_t i = 1; i < ON_PODIUM; ++i) {
    Captain next = place(i);
    if (next.place == 0) next.place = static_cast<std::int64_t>(i) + 1;
    add_next(next);
  }
}

void BoardScreen::add_first(const Captain& captain, std::int64_t lead) {
  SG& sg = _menus.sg;
  const bool has_won = _board == Ranking::WINS, is_known = !captain.name.empty();
  auto& card = _podium->make<SgCard>(sg,
                                     CardLook{.level = has_won ? SG::WIN_LEVEL : 0,
                                              .rope = captain.is_me ? SG::CREAM : SG::ROPE_HEMP,
                                              .size = {0.0f, static_cast<float>(sg.fd(0, 277))}},
                                     "First");
  if (sg.phone()) card.set_expand(0.0, 1.0);
  auto& column = card.body().make<Column>(sg.whole(sg.fd(2, 8)));
  column.set_align(Lie::CENTER);
  const auto add_medal = [&](engine::Control& in) {
    in.make<SgPorthole>(sg, sg.fd(46, 56), PortholeLook{.text = "1", .medal = true, .win = has_won})
        .set_lie(Lie::CENTER, Lie::CENTER);
  };
  if (!sg.phone()) add_medal(column);
  add_name(column, captain, sg.fd(178, 230));
  auto& row = column.make<Row>(sg.whole(10.0));
  row.set_lie(Lie::CENTER, Lie::START);
  if (sg.phone()) add_medal(row);
  auto& number = row.make<SgBaseRow>(sg.whole(6.0));
  const std::int64_t value = value_of(captain, _board);
  add_number(sg, number, is_known ? fmt_int(value) : std::string(DASH), sg.fd(117, 180),
             {TextRole::HERO, TextRole::BTN_XL, TextRole::TITLE}, SG::WHITE);
  if (has_won && is_known && !sg.phone()) {  // there is no room, and the rail says it
    number.make<SgLabel>(sg, value == 1 ? "Win" : "Wins", TextRole::SUB, WIN_TEXT);
  }
  if (!is_known) return;
  column.make<SgLabel>(sg, record_of(captain, _board), TextRole::WORD, SG::LAB, TextLook{.align = Align::CENTER});
  if (lead > 0) {
    const std::string by = "+" + fmt_int(lead);
    auto& tag = card.make<SgTag>(sg, std::vector<TagPart>{{by, TextRole::SMALL}, {"Lead", TextRole::LAB}},
                                 TagLook{.kind = has_won ? TagKind::LEVEL : TagKind::WELL});
    tag.set_free_standing(true);
    const auto in = static_cast<float>(sg.px(9.0));
    tag.place_at({1.0f, 0.0f}, {-in, in}, engine::Vec2(0.0f));
    tag.set_grow({-1.0f, 1.0f});
  }
  if (!has_won) return;
  const double size = sg.fd(46, 58);
  auto& crown = card.make<SgSprite>(sg, "crown", size, engine::Color{}, "Crown");
  crown.set_free_standing(true);
  crown.place(engine::Vec2(-sg.px(size / 4.0)), engine::Vec2(sg.px(size)));
}

void BoardScreen::add_next(const Captain& captain) {
  SG& sg = _menus.sg;
  const bool is_known = !captain.name.empty();
  const auto side = static_cast<float>(sg.fd(9, 13));
  const CardLook look{.rope = captain.is_me ? SG::CREAM : SG::ROPE_HEMP,
                      .pad = {side, 4.0f, side, 4.0f},
                      .size = {0.0f, static_cast<float>(sg.fd(58, 76))}};
  auto& row = _podium->make<SgCard>(sg, look, "Next").body().make<Row>(sg.whole(9.0));
  row.make<SgPorthole>(sg, 34.0, PortholeLook{.text = fmt_int(captain.place), .medal = true})
      .set_lie(Lie::START, Lie::CENTER);
  auto& column = row.make<Column>(sg.whole(sg.fd(1, 3)));
  column.set_expand(1.0, 0.0);
  column.set_align(Lie::CENTER);
  auto& line = column.make<Row>(sg.whole(6.0));
  const std::string value = is_known ? fmt_int(value_of(captain, _board)) : std::string(DASH);
  const TextRole role = sg.phone() && value.size() > 4 ? TextRole::SUB : TextRole::HEAD;
  const double room = sg.fd(206, 272) - 2.0 * side - 43.0 - 12.0 - sg.text_width(value, role) / sg.K();
  add_name(line, captain, room);
  line.make<Spacer>();
  line.make<SgLabel>(sg, value, role, SG::WHITE, TextLook{}, "Value");
  if (is_known) column.make<SgLabel>(sg, record_of(captain, _board), TextRole::WORD, SG::LAB);
}

void BoardScreen::add_name(engine::Control& in, const Captain& captain, double room_pt) {
  SG& sg = _menus.sg;
  auto& row = in.make<Row>(sg.whole(6.0));
  row.set_lie(Lie::CENTER, Lie::CENTER);
  row.make<SgLabel>(sg, captain.name.empty() ? DASH : captain.name, TextRole::NAME, captain.is_me ? SG::CREAM : SG::TXT,
                    TextLook{}, "Captain")
      .fit(captain.is_me ? room_pt - 44.0 : room_pt, {TextRole::NAME, TextRole::WORD});
  if (captain.is_me) row.make<SgTag>(sg, "You").set_lie(Lie::START, Lie::CENTER);
}

// --- everybody else

void BoardScreen::fill_list(const Leaderboard& board) {
  SG& sg = _menus.sg;
  const RowWidths widths = widths_of(sg, _board);
  const Headings& headings = headings_of(_board);
  const std::string captains = board.ranked == 0   ? "Captains"
                               : board.ranked == 1 ? "1 captain"
                                                   : fmt_int(board.ranked) + " captains";
  _head->clear();
  _head->make<SgListRow>(
      sg, RowTexts{.place = "#", .name = captains, .columns = headings.columns, .value = headings.value},
      SgListRow::Look{.head = true, .moves = !sg.phone(), .height = sg.fd(22, 30), .widths = widths}, "ListHead");
  _rows->clear();
  if (board.rows.empty() && board.me) {
    const std::string why = fmt::format("Nobody is ranked yet. It takes {} Battle Royales.", board.me->of);
    _rows->make<SgLabel>(sg, why, TextRole::NAME, SG::LAB, TextLook{.align = Align::CENTER, .lines = 0}, "Empty");
  }
  for (std::size_t i = ON_PODIUM; i < board.rows.size(); ++i) {
    const Captain& captain = board.rows[i];
    const std::string place = fmt_int(captain.place), value = fmt_int(value_of(captain, _board));
    const std::vector<std::string> columns = columns_of(captain, _board);
    _rows->make<SgListRow>(
        sg,
        RowTexts{.place = place,
                 .name = captain.name,
                 .columns = views(columns),
                 .value = value,
                 .moved = static_cast<int>(captain.moved)},
        SgListRow::Look{
            .cream = captain.is_me, .friendly = captain.is_friend, .height = sg.fd(30, 37), .widths = widths},
        fmt::format("Row_{}", i + 1));
  }
}

void BoardScreen::fill_own(const Leaderboard& board) {
  SG& sg = _menus.sg;
  const std::optional<Standing>& me = standing();
  const bool is_ranked = me && me->places[_board] > 0;
  const Captain mine = me ? row_of(*me) : Captain();
  const std::string place = is_ranked ? "#" + fmt_int(me->places[_board]) : std::string(DASH);
  const std::string value = me ? fmt_int(value_of(mine, _board)) : std::string(DASH);
  const std::vector<std::string> columns =
      me ? columns_of(mine, _board) : std::vector<std::string>(headings_of(_board).columns.size(), std::string(DASH));

  SgPinnedRow::Look look{.height = sg.fd(46, 60), .widths = widths_of(sg, _board), .stacked = sg.phone()};
  look.widths.place = std::max(is_ranked ? sg.fd(34, 44) : 12.0, sg.text_width(place, TextRole::HEAD) / sg.K());
  look.goal = board.top || board.next;
  _own->clear();
  _own->make<SgPinnedRow>(sg,
                          RowTexts{.place = place,
                                   .name = _cabin.state().me.name,
                                   .columns = views(columns),
                                   .value = value,
                                   .moved = is_ranked ? static_cast<int>(board.moved) : 0},
                          me ? goal_line(board, *me, _board) : "", look);
}

}  // namespace kav
