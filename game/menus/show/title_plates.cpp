#include "game/menus/show/title_plates.h"

#include "game/menus/show/career.h"
#include "game/ui_kits/show/sg_layout.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {
namespace {

using engine::Column;
using engine::Lie;
using engine::Row;
using engine::Vec2;

// Points.
constexpr Vec2 PROFILE_SIZE{244.0f, 78.0f}, BOARD_SIZE{196.0f, 78.0f};
constexpr float FRIENDS_HEIGHT = 48.0f, APART = 12.0f;
constexpr double NAME_WIDTH = 144.0, PLACE_WIDTH = 62.0, WAY_WIDTH = 102.0;

void add_chevron(SG& sg, engine::Control& row) {
  row.make<SgGlyph>(sg, "chevron_right", 12.0).set_lie(Lie::END, Lie::CENTER);
}

}  // namespace

TitlePlates::TitlePlates(Cabin& cabin) : Panel(engine::Sides{}, "TitlePlates"), _cabin(cabin) {
  fill_parent();
  const float bottom = _sg.phone() ? 0.0f : -2.0f, column = static_cast<float>(title_column_pt(_sg));
  const auto add = [&](std::string name, const Vec2& share, const Vec2& at, const Vec2& size) {
    const CardLook look{.pad = {size.y < 60.0f ? 12.0f : 8.0f, 0.0f, size.y < 60.0f ? 12.0f : 8.0f, 0.0f}};
    auto& plate = make<SgCardButton>(_sg, look, std::move(name));
    plate.set_free_standing(true);
    const auto px = [&](const Vec2& pt) { return Vec2(_sg.px(pt.x), _sg.px(pt.y)); };
    plate.place_at(share, px(at), Vec2(_sg.px(size.x), _sg.ipx(size.y)));
    return &plate;
  };
  _profile = add("PlateProfile", {0.0f, 1.0f}, {0.0f, bottom - PROFILE_SIZE.y}, PROFILE_SIZE);
  _board = add("PlateBoard", {0.0f, 1.0f}, {PROFILE_SIZE.x + APART, bottom - BOARD_SIZE.y}, BOARD_SIZE);
  _friends = add("PlateFriends", {1.0f, 0.0f}, {-column, 0.0f}, {column, FRIENDS_HEIGHT});
  _profile->pressed.connect([&cabin] { cabin.show_profile(""); });
  _board->pressed.connect([&cabin] { cabin.menus.show_over(ScreenKey::BOARDS); });
  _friends->pressed.connect([&cabin] { cabin.menus.show_over(ScreenKey::FRIENDS); });
}

std::vector<Group> TitlePlates::rising() { return {{_profile}, {_board}, {_friends}}; }

void TitlePlates::refresh() {
  const std::optional<Standing>& standing = _cabin.state().me.standing;
  set_visible(_cabin.has_captain());
  _board->set_visible(standing.has_value());
  for (SgCardButton* const plate : {_profile, _board, _friends}) {
    plate->set_quiet(!_cabin.is_signed_in());
    plate->body().clear();
  }
  fill_friends();
  fill_profile();
  if (standing) fill_board(*standing);
}

void TitlePlates::fill_friends() {
  const std::string word = _cabin.is_signed_in() ? friends_word(_cabin.state()) : "offline";
  CardLook look = _friends->look();
  look.rope = word.ends_with("new") ? SG::CREAM : SG::ROPE_HEMP;
  _friends->set_look(look);
  auto& row = _friends->body().make<Row>(_sg.whole(7.0));
  row.make<SgGlyph>(_sg, "friends", 18.0, SG::CREAM);
  row.make<SgLabel>(_sg, "FRIENDS", TextRole::SMALL);
  row.make<Spacer>();
  if (word.ends_with("online")) row.make<SgDot>(_sg);
  row.make<SgLabel>(_sg, word, TextRole::WORD, SG::TXT, TextLook{}, "FriendsWord");
}

void TitlePlates::fill_profile() {
  const AccountMe& me = _cabin.state().me;
  const std::optional<Standing>& standing = _cabin.state().me.standing;
  CardLook look = _profile->look();
  look.rope = me.linked_new ? SG::CREAM : SG::ROPE_HEMP;
  _profile->set_look(look);
  auto& row = _profile->body().make<Row>(_sg.whole(10.0));
  row.add(captain_porthole(_sg, 52.0, me.name, standing));
  auto& words = row.make<Column>(_sg.whole(2.0));
  words.set_align(Lie::CENTER);
  words.set_expand(1.0, 0.0);
  words.make<SgLabel>(_sg, "PROFILE", TextRole::SMALL, SG::CREAM);
  words.make<SgLabel>(_sg, me.name, TextRole::HEAD, SG::TXT, TextLook{.as_typed = true}, "CaptainName")
      .fit(NAME_WIDTH, {TextRole::HEAD, TextRole::SUB, TextRole::NAME, TextRole::WORD});
  if (standing) {
    auto& rating = words.make<Row>(_sg.whole(5.0));
    rating.make<SgGlyph>(_sg, "helm", 15.0);
    rating.make<SgLabel>(_sg, fmt_int(standing->rating.value_or(0)), TextRole::SMALL);
    rating.make<SgRankChip>(_sg, place_text(*standing, Ranking::RATING));
  }
  add_chevron(_sg, row);
}

void TitlePlates::fill_board(const Standing& standing) {
  auto& row = _board->body().make<Row>(_sg.whole(8.0));
  row.make<SgSprite>(_sg, "trophy", 50.0);
  auto& words = row.make<Column>(_sg.whole(2.0));
  words.set_align(Lie::CENTER);
  words.set_expand(1.0, 0.0);
  words.make<SgLabel>(_sg, "LEADERBOARD", TextRole::SMALL, SG::CREAM);
  auto& place = words.make<SgBaseRow>(_sg.whole(5.0));
  const bool is_ranked = standing.need <= 0;
  place.make<SgLabel>(_sg, place_text(standing, Ranking::WINS), TextRole::TITLE, SG::WHITE, TextLook{}, "WinsPlace")
      .fit(is_ranked ? PLACE_WIDTH : WAY_WIDTH, {TextRole::TITLE, TextRole::HEAD, TextRole::SUB});
  if (is_ranked) place.make<SgLabel>(_sg, "Wins", TextRole::WORD, SG::LAB);
  add_chevron(_sg, row);
}

std::string friends_word(const AccountState& account) {
  const std::size_t fresh = account.requests_in.size() + account.invites.size();
  if (fresh > 0) return fmt::format("{} new", fresh);
  const auto online = std::ranges::count_if(
      account.friends, [](const Friend& friendly) { return friendly.state != Friend::State::OFF; });
  return online > 0 ? fmt::format("{} online", online) : "";
}

}  // namespace kav
