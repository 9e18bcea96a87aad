#include "game/menus/show/friend_list.h"

#include "game/ui_kits/show/sg_layout.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {
namespace {

using engine::Lie;
using engine::Row;

constexpr double THREE_COLUMNS = 848.0;  // pt, that they need
constexpr std::string_view LINE = "Line_";

}  // namespace

struct FriendList::DeedRow {
  std::string_view text, button;
  ButtonKind kind;
};
constexpr engine::ByKind<FriendList::Deed, FriendList::DeedRow> FriendList::DEEDS{
    {{"JOIN", "Join", ButtonKind::FOAM},
     {"NO", "No", ButtonKind::ROW},
     {"ACCEPT", "Accept", ButtonKind::FOAM},
     {"NO", "No", ButtonKind::ROW},
     {"CANCEL", "Cancel", ButtonKind::ROW},
     {"INVITE", "Invite", ButtonKind::ROW},
     {"INVITED", "Invite", ButtonKind::ROW},
     {"KICK", "Kick", ButtonKind::DANGER},
     {"UNBLOCK", "Unblock", ButtonKind::ROW}}};

FriendList::FriendList(Cabin& cabin, const NextVoyage& voyage, PartyInvites& invites)
    : Column(cabin.menus.sg.whole(8), "FriendList"), _cabin(cabin), _voyage(voyage), _invites(invites) {}

std::vector<FriendList::Section> FriendList::sections() const {
  const AccountState& account = _cabin.state();
  using enum Deed;
  Section requests{"REQUESTS"}, online{"ONLINE"}, offline{"OFFLINE"}, blocked{"BLOCKED"};
  for (const Invite& one : account.invites) {
    requests.lines.push_back({one.from, "", "invites you", true, {JOIN, REFUSE}});
  }
  for (const std::string& name : account.requests_in) {
    requests.lines.push_back({name, "", "", false, {ACCEPT, DECLINE}});
  }
  for (const std::string& name : account.requests_out) requests.lines.push_back({name, "", "sent", false, {CANCEL}});
  for (const Friend& one : account.friends) {
    (one.state == Friend::State::OFF ? offline : online).lines.push_back(line_of(one));
  }
  for (const std::string& name : account.blocked) blocked.lines.push_back({name, "", "", false, {UNBLOCK}});

  std::vector<Section> all{std::move(requests), std::move(online), std::move(offline), std::move(blocked)};
  std::erase_if(all, [](const Section& section) { return section.lines.empty(); });
  return all;
}

FriendList::Line FriendList::line_of(const Friend& one) const {
  using enum Deed;
  if (one.state == Friend::State::OFF) return {one.name};
  if (_voyage.has_along(one.name)) {
    return {one.name, "flag", "in your party", true,
            _cabin.state().leads_party() ? std::vector{KICK} : std::vector<Deed>()};
  }
  if (one.state == Friend::State::SEA) return {one.name, "ship", "at sea"};
  const bool waits = one.state == Friend::State::HARBOUR;
  return {one.name,
          waits ? "anchor" : "",
          waits ? "in harbour" : "online",
          false,
          {_invites.is_sent(one.name) ? INVITED : INVITE}};
}

void FriendList::refresh(double width_pt) {
  std::vector<Section> now = sections();
  const bool did_rest = std::exchange(_rests, _cabin.is_busy());
  if (now == _shown && did_rest == _rests && !children().empty()) return;
  _shown = std::move(now);
  _is_new = true;
  const engine::Control* const focused = _cabin.menus.ui.focused();
  const std::string focus = focused && holds(*focused) ? focused->name : "";
  clear();
  _first = "AddField";
  SG& sg = _cabin.menus.sg;
  if (_shown.empty() || (_shown.size() == 1 && _shown[0].title == "BLOCKED")) {
    make<SgPill>(sg, "Add a friend by name or code");
  }
  const int columns = width_pt > THREE_COLUMNS ? 3 : 2;
  for (const Section& section : _shown) {
    make<SgPill>(sg, section.title, PillLook{.role = TextRole::TAG}).set_lie(Lie::START, Lie::START);
    auto& grid = make<engine::Grid>(columns, engine::Vec2(sg.whole(8)));
    for (const Line& line : section.lines) add_line(grid, line);
    // The last line is as wide as the others.
    for (std::size_t i = section.lines.size(); i % static_cast<std::size_t>(columns) != 0; ++i) grid.make<Spacer>();
  }
  if (!_shown.empty()) _first = "Friend_" + _shown[0].lines[0].name;
  if (focus.empty() || find(focus)) return;  // by its name it is found again
  if (engine::Control* const his = find("Friend" + focus.substr(focus.find('_')))) his->grab_focus();
}

// Where the lines lie since the list has changed, and which of them didn't lie there before.
void FriendList::frame() {
  if (!std::exchange(_is_new, false)) return;
  _cabin.menus.ui.arrange_now();
  const std::map<std::string, engine::Vec2> before = std::exchange(_places, {});
  for (const auto& grid : children()) {
    for (const auto& line : grid->children()) {
      if (!line->name.starts_with(LINE)) continue;
      const engine::Vec2 place = _places[line->name] = grid->pos() + line->pos();
      const auto last = before.find(line->name);
      if (!before.empty() && (last == before.end() || last->second != place)) moved.emit(*line);
    }
  }
}

void FriendList::add_line(engine::Control& grid, const Line& line) {
  SG& sg = _cabin.menus.sg;
  auto& card = grid.make<SgCard>(
      sg, CardLook{.quiet = line.words.empty() && line.deeds.empty(), .weight = 0.8, .pad = {0.0f, 3.0f, 3.0f, 3.0f}},
      std::string(LINE) + line.name);
  card.set_expand(1.0, 0.0);
  auto& row = card.body().make<Row>(sg.whole(4));
  const std::string& name = line.name;
  auto& captain = row.make<SgCardButton>(
      sg, CardLook{.cell = true, .pad = {10.0f, 0.0f, 4.0f, 0.0f}, .size = {0.0f, 48.0f}}, "Friend_" + name);
  captain.set_expand(1.0, 0.0);
  captain.pressed.connect([this, name] { chosen.emit(name); });
  auto& face = captain.body().make<Row>(sg.whole(8));
  face.make<SgPorthole>(sg, 34.0, PortholeLook{.text = name, .cream = line.glyph == "flag"});
  auto& words = face.make<engine::Column>(sg.whole(1));
  words.set_expand(1.0, 0.0);
  words.set_lie(Lie::FILL, Lie::CENTER);
  words.make<SgLabel>(sg, name, TextRole::NAME, SG::TXT, TextLook{.clip = true});
  if (!line.words.empty()) {
    const engine::Color& color = line.stands_out ? SG::CREAM : SG::LAB;
    auto& state = words.make<Row>(sg.whole(4));
    if (!line.glyph.empty()) state.make<SgGlyph>(sg, line.glyph, 12.0, color);
    if (line.words == "online") state.make<SgDot>(sg);
    state.make<SgLabel>(sg, line.words, TextRole::WORD, color, TextLook{.clip = true});
  }
  for (const Deed deed : line.deeds) {
    const DeedRow& its = DEEDS[deed];
    auto& button = row.make<SgButton>(sg, its.text, ButtonLook{.kind = its.kind, .role = TextRole::SMALL, .pad = 10.0},
                                      fmt::format("{}_{}", its.button, name));
    button.set_disabled(_rests || deed == Deed::INVITED);
    button.pressed.connect([this, deed, name] { act(deed, name); });
  }
}

void FriendList::act(Deed deed, const std::string& name) {
  const auto want = [this](const auto& what) { _cabin.want(Errand::QUIET, what); };
  switch (deed) {
    case Deed::JOIN:
      return _invites.join(name);
    case Deed::REFUSE:
      return _invites.decline(name);
    case Deed::ACCEPT:
      return want(ask::AcceptFriend{name});
    case Deed::DECLINE:
      return want(ask::DeclineFriend{name});
    case Deed::CANCEL:
      return want(ask::CancelRequest{name});
    case Deed::INVITE:
      return _invites.send(name);
    case Deed::INVITED:
      return;
    case Deed::KICK:
      return want(ask::KickFromParty{name});
    case Deed::UNBLOCK:
      return want(ask::Unblock{name});
  }
}

}  // namespace kav
