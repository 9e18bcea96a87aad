#include "game/menus/show/friends_screen.h"

#include "engine/text.h"
#include "game/menus/show/party_line.h"
#include "game/rules/kav_config.h"
#include "game/ui_kits/show/sg_layout.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {
namespace {

using engine::Lie;
using engine::Row;
using Line = FriendSection::Line;

constexpr int LONGEST_QUERY = 20;
constexpr double PARTY_WIDTH = 270.0, GAP = 12.0;  // pt, of the party's card on a desktop, and beside it
constexpr double THREE_COLUMNS = 848.0;
constexpr double HASTY_S = 0.6;
constexpr std::string_view LINE = "Line_";
constexpr std::array MODES_ONLINE{Mode::QUICK, Mode::BR};

struct DeedRow {
  std::string_view text, button;
  ButtonKind kind;
};
constexpr std::array<DeedRow, 9> DEEDS{{{"JOIN", "Join", ButtonKind::FOAM},
                                        {"NO", "No", ButtonKind::ROW},
                                        {"ACCEPT", "Accept", ButtonKind::FOAM},
                                        {"NO", "No", ButtonKind::ROW},
                                        {"CANCEL", "Cancel", ButtonKind::ROW},
                                        {"INVITE", "Invite", ButtonKind::ROW},
                                        {"INVITED", "Invite", ButtonKind::ROW},
                                        {"KICK", "Kick", ButtonKind::DANGER},
                                        {"UNBLOCK", "Unblock", ButtonKind::ROW}}};

bool is_among(const std::vector<std::string>& names, std::string_view name) {
  return std::ranges::find(names, name) != names.end();
}

bool is_member(const Party* party, std::string_view name) {
  return party && std::ranges::count(party->members, name, &Party::Member::name) > 0;
}

}  // namespace

std::optional<Still> FriendsScreen::still() const { return _menus.in_match ? std::nullopt : MenuScreen::still(); }

std::string_view FriendsScreen::first_focus() const {
  if (!_cabin.is_signed_in()) return "Retry";
  if (_start && _start->shown() && !_start->disabled()) return "PartySail";
  return _first;
}

void FriendsScreen::build(engine::Control& root) {
  MenuLayer& menus = _menus;
  SG& sg = menus.sg;
  root.pointer = engine::Pointer::STOP;
  _dim = &root.make<SgScrim>(false, "FriendsDim");
  _dim->fill_parent();
  engine::Control& page = make_page(root, sg, true);
  build_bar(page);

  auto& room = page.make<engine::Box>(sg.phone() ? engine::Box::Along::COLUMN : engine::Box::Along::ROW,
                                      sg.whole(sg.fd(8.0, GAP)), "FriendsRoom");
  room.fill_parent({0.0f, static_cast<float>(sg.whole(56)), 0.0f, 0.0f});
  const float side = sg.phone() ? 8.0f : 9.0f, top = sg.phone() ? 8.0f : 14.0f;
  _party = &room.make<SgCard>(
      sg, CardLook{.pad = {side, top, side, top}, .size = {sg.phone() ? 0.0f : static_cast<float>(PARTY_WIDTH), 0.0f}},
      "PartyCard");
  auto& box = room.make<engine::Panel>(engine::Sides{}, "FriendsBox");
  box.set_expand(1.0, 1.0);
  if (sg.phone()) _party->move_to(-1);
  _scroll = &box.make<SgScroll>(sg, SgScroll::Look{.bleed = engine::Sides::all(6.0f)}, "FriendsScroll");
  _list = &_scroll->area().make<engine::Column>(sg.whole(8));

  _no_service = &box.make<NoServiceCard>(_cabin);
  _shown.clear();
  _party_shown.reset();
  _rising = {{_party}, {&box}};
}

void FriendsScreen::build_bar(engine::Control& page) {
  SG& sg = _menus.sg;
  Row& bar = make_bar(_menus, page, "FRIENDS");
  _field = &bar.make<SgField>(sg, "Name or code", "AddField");
  _field->set_max_length(LONGEST_QUERY);
  _field->set_min_size({sg.px(170.0), 0.0f});
  const auto add_typed = [this] { add(std::string(engine::trimmed(_field->text()))); };
  _field->changed.connect([this](const std::string& text) { _query = text; });
  _field->submitted.connect([add_typed](const std::string&) { add_typed(); });
  _add = &bar.make<SgButton>(sg, "ADD", ButtonLook{.on_water = true}, "AddFriend");
  _add->pressed.connect(add_typed);
  bar.make<Spacer>();
  _code = &bar.make<SgChip>(sg, ChipItems{{.text = " "}}, ChipLook{.on_water = true}, "OwnCode");
}

void FriendsScreen::fill() {
  _dim->set_visible(_menus.in_match);
  _party->set_visible(!_menus.in_match);
  _field->set_text(_query);
}

void FriendsScreen::refresh() {
  const AccountState& account = _cabin.state();
  const bool is_up = account.is_signed_in;
  _add->set_disabled(!is_up || _cabin.is_busy());
  _code->set_visible(is_up);
  _code->label().set_text("Your code  " + fmt_friend_code(account.me.code));
  _scroll->set_visible(is_up);
  _no_service->refresh(!is_up);
  show_list();
  show_party();
}

void FriendsScreen::close() {
  _query.clear();
  _places.clear();
  _moved.clear();
}

void FriendsScreen::frame(double dt) {
  if ((_moved_s -= dt) <= 0.0) _moved.clear();
  if (!std::exchange(_is_new, false)) return;
  _menus.ui.arrange_now();
  const std::map<std::string, engine::Vec2> before = std::exchange(_places, {});
  for (const auto& grid : _list->children()) {
    for (const auto& card : grid->children()) {
      if (!card->name.starts_with(LINE)) continue;
      const engine::Vec2 place = _places[card->name] = grid->pos() + card->pos();
      const auto last = before.find(card->name);
      if (!before.empty() && (last == before.end() || last->second != place)) hold(card->name);
    }
  }
}

void FriendsScreen::hold(const std::string& control) {
  _moved.insert(control);
  _moved_s = HASTY_S;
}

bool FriendsScreen::input(const engine::InputEvent& event) {
  using Kind = engine::InputEvent::Kind;
  if (_moved.empty() || !event.down || (event.kind != Kind::TOUCH && event.kind != Kind::MOUSE_BUTTON)) return false;
  const engine::Control* below = _menus.ui.at(_menus.ui.to_canvas(event.pos));
  while (below && !_moved.contains(below->name)) below = below->parent();
  return below != nullptr;
}

void FriendsScreen::add(const std::string& who) {
  if (who.empty() || !_cabin.is_signed_in()) return;
  _cabin.want(Errand::ADD, ask::AddFriend{who}, [this](const ask::AddFriend::Reply& reply) {
    if (!_field->editing()) _field->set_text(_query = "");
    if (reply.state == "party") return _voyage.join_party();
    _menus.tell(reply.state == "friends" ? "Now friends" : "Request sent");
  });
}

// --- the list ------------------------------------------------------------------------------------------------------

std::vector<FriendSection> FriendsScreen::sections() const {
  const AccountState& account = _cabin.state();
  using enum FriendDeed;
  FriendSection requests{"REQUESTS"}, online{"ONLINE"}, offline{"OFFLINE"}, blocked{"BLOCKED"};
  for (const Invite& one : account.invites) {
    requests.lines.push_back({one.from, "", "invites you", true, {JOIN, REFUSE}});
  }
  for (const std::string& name : account.requests_in)
    requests.lines.push_back({name, "", "", false, {ACCEPT, DECLINE}});
  for (const std::string& name : account.requests_out) requests.lines.push_back({name, "", "sent", false, {CANCEL}});
  for (const Friend& one : account.friends) {
    (one.state == Friend::State::OFF ? offline : online).lines.push_back(line_of(one));
  }
  for (const std::string& name : account.blocked) blocked.lines.push_back({name, "", "", false, {UNBLOCK}});

  std::vector<FriendSection> all{std::move(requests), std::move(online), std::move(offline), std::move(blocked)};
  std::erase_if(all, [](const FriendSection& section) { return section.lines.empty(); });
  for (FriendSection& section : all) {
    for (Line& line : section.lines) line.rests = _cabin.is_busy() && line.name == _asked;
  }
  return all;
}

Line FriendsScreen::line_of(const Friend& one) const {
  using enum FriendDeed;
  if (one.state == Friend::State::OFF) return {one.name};
  if (is_member(_voyage.party(), one.name)) {
    const auto deeds = _cabin.leads_party() ? std::vector{KICK} : std::vector<FriendDeed>();
    return {one.name, "flag", "in your party", true, deeds};
  }
  if (one.state == Friend::State::SEA) return {one.name, "ship", "at sea"};
  const bool waits = one.state == Friend::State::HARBOUR;
  return {one.name,
          waits ? "anchor" : "",
          waits ? "in harbour" : "online",
          false,
          {_invites.is_sent(one.name) ? INVITED : INVITE}};
}

void FriendsScreen::show_list() {
  std::vector<FriendSection> now = sections();
  if (now == _shown && !_list->children().empty()) return;
  _shown = std::move(now);
  _is_new = true;
  const engine::Control* const focused = _menus.ui.focused();
  const std::string focus = focused && _list->holds(*focused) ? focused->name : "";
  _list->clear();
  _first = "AddField";
  SG& sg = _menus.sg;
  if (_shown.empty() || (_shown.size() == 1 && _shown[0].title == "BLOCKED")) {
    _list->make<SgPill>(sg, "Add a friend by name or code");
  }
  const double width = sg.generic_page().size.x / sg.K() - (sg.phone() || _menus.in_match ? 0.0 : PARTY_WIDTH + GAP);
  const int columns = width > THREE_COLUMNS ? 3 : 2;
  for (const FriendSection& section : _shown) {
    _list->make<SgPill>(sg, section.title, PillLook{.role = TextRole::TAG}).set_lie(Lie::START, Lie::START);
    auto& grid = _list->make<engine::Grid>(columns, engine::Vec2(sg.whole(8)));
    for (const Line& line : section.lines) add_line(grid, line);
    // The last line is as wide as the others.
    for (std::size_t i = section.lines.size(); i % static_cast<std::size_t>(columns) != 0; ++i) grid.make<Spacer>();
  }
  if (!_shown.empty()) _first = "Friend_" + _shown[0].lines[0].name;
  if (focus.empty() || _list->find(focus)) return;  // by its name it is found again
  engine::Control* const his = _list->find("Friend" + focus.substr(focus.find('_')));
  _menus.ui.set_focus(his ? his : _list->find(_first));
}

void FriendsScreen::add_line(engine::Control& grid, const Line& line) {
  SG& sg = _menus.sg;
  auto& card = grid.make<SgCard>(
      sg, CardLook{.quiet = line.words.empty() && line.deeds.empty(), .weight = 0.8, .pad = {0.0f, 3.0f, 3.0f, 3.0f}},
      std::string(LINE) + line.name);
  card.set_expand(1.0, 0.0);
  auto& row = card.body().make<Row>(sg.whole(4));
  const std::string& name = line.name;
  auto& captain = row.make<SgCardButton>(
      sg, CardLook{.cell = true, .pad = {10.0f, 0.0f, 4.0f, 0.0f}, .size = {0.0f, 48.0f}}, "Friend_" + name);
  captain.set_expand(1.0, 0.0);
  captain.pressed.connect([this, name] { ask_about(name); });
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
  for (const FriendDeed deed : line.deeds) {
    const DeedRow& its = DEEDS[static_cast<std::size_t>(deed)];
    auto& button = row.make<SgButton>(sg, its.text, ButtonLook{.kind = its.kind, .role = TextRole::SMALL, .pad = 10.0},
                                      fmt::format("{}_{}", its.button, name));
    button.set_disabled(line.rests || deed == FriendDeed::INVITED);
    button.pressed.connect([this, deed, name] { act(deed, name); });
  }
}

void FriendsScreen::act(FriendDeed deed, const std::string& name) {
  _asked = name;
  const auto want = [this](const auto& what) { _cabin.want(Errand::QUIET, what); };
  switch (deed) {
    case FriendDeed::JOIN:
      return _invites.join(name);
    case FriendDeed::REFUSE:
      return _invites.decline(name);
    case FriendDeed::ACCEPT:
      return want(ask::AcceptFriend{name});
    case FriendDeed::DECLINE:
      return want(ask::DeclineFriend{name});
    case FriendDeed::CANCEL:
      return want(ask::CancelRequest{name});
    case FriendDeed::INVITE:
      return _invites.send(name);
    case FriendDeed::INVITED:
      return;
    case FriendDeed::KICK:
      return want(ask::KickFromParty{name});
    case FriendDeed::UNBLOCK:
      return want(ask::Unblock{name});
  }
}

// --- a captain -----------------------------------------------------------------------------------------------------

void FriendsScreen::ask_about(const std::string& name) {
  const AccountState& account = _cabin.state();
  if (name == account.me.name) return;
  const bool is_friend = std::ranges::count(account.friends, name, &Friend::name) > 0;
  const bool sails_along = is_member(_voyage.party(), name), is_blocked = is_among(account.blocked, name);
  const bool commands = sails_along && _cabin.leads_party();
  Popup popup{.id = "captain", .title = name, .who = name};
  const auto offer = [&](bool may, std::string text, ButtonKind kind, std::function<void()> press) {
    if (may) popup.buttons.push_back({.text = std::move(text), .press = std::move(press), .kind = kind});
  };
  const auto want = [this](Errand errand, const auto& what) {
    return [this, errand, what] { _cabin.want(errand, what); };
  };
  constexpr ButtonKind PLAIN = ButtonKind::SECONDARY;
  offer(commands, "MAKE LEADER", PLAIN, want(Errand::QUIET, ask::PromoteInParty{name}));
  offer(commands, "KICK", ButtonKind::DANGER, want(Errand::QUIET, ask::KickFromParty{name}));
  offer(sails_along && !is_friend && !is_blocked, "ADD FRIEND", PLAIN, [this, name] { add(name); });
  offer(is_friend, "REMOVE", PLAIN, want(Errand::QUIET, ask::RemoveFriend{name}));
  offer(!is_blocked, "BLOCK", PLAIN, want(Errand::QUIET, ask::Block{name}));
  offer(true, "REPORT NAME", PLAIN, [this, name] {
    _cabin.want(Errand::REPORT, ask::Report{name}, [this](const Done&) { _menus.tell("Reported"); });
  });
  popup.buttons.push_back({.text = "CLOSE"});
  popup.focus = popup.buttons.size() - 1;
  _menus.ask(std::move(popup));
}

// --- his party -----------------------------------------------------------------------------------------------------

void FriendsScreen::show_party() {
  const Party* const party = _voyage.party();
  const bool may_act = _cabin.is_signed_in() && !_cabin.is_busy();
  const PartyShown now{party ? std::optional(*party) : std::nullopt, _voyage.mode(), _voyage.start(), may_act,
                       may_act && _voyage.may_choose()};
  if (now == _party_shown) return;
  const bool is_another = _party_shown && _party_shown->party.has_value() != now.party.has_value();
  if (is_another) hold(_menus.sg.phone() ? "FriendsRoom" : "PartyCard");  // a phone's list grows or shrinks with it
  _party_shown = now;
  build_party();
}

void FriendsScreen::build_party() {
  SG& sg = _menus.sg;
  engine::Panel& body = _party->body();
  body.clear();
  _start = nullptr;
  const bool is_short = !_party_shown->party;  // on a desktop it else fills the page's height
  _party->set_lie(Lie::FILL, is_short ? Lie::START : Lie::FILL);
  const auto& [party, mode, start, may_act, may_choose] = *_party_shown;
  auto& column = body.make<engine::Column>(sg.whole(sg.fd(8.0, 11.0)));
  auto& head = column.make<Row>(sg.whole(8));
  head.make<SgLabel>(sg, "PARTY", TextRole::HEAD, SG::TXT);
  if (!party) {
    head.make<Spacer>();
    auto& open = head.make<SgButton>(sg, "PARTY CODE", ButtonLook{.role = TextRole::SMALL}, "PartyCode");
    open.set_disabled(!may_act);
    open.pressed.connect([this] { _cabin.want(Errand::QUIET, ask::OpenParty{_voyage.mode()}); });
    return;
  }
  const std::string code = "Code " + party->code;
  if (sg.phone()) {
    head.make<SgChip>(sg, ChipItems{{.text = code}});
    add_members(head, *party);
  } else {
    head.make<Spacer>();
    column.make<SgWell>(sg, 34.0).make<SgLabel>(sg, code, TextRole::NAME, SG::CREAM,
                                                TextLook{.align = engine::Align::CENTER});
    add_members(column, *party);
  }
  auto& leave =
      head.make<SgButton>(sg, "LEAVE", ButtonLook{.kind = ButtonKind::GHOST, .role = TextRole::SMALL}, "Leave");
  leave.set_disabled(!may_act);
  leave.pressed.connect([this] { _cabin.want(Errand::QUIET, ask::LeaveParty()); });

  engine::Control& foot = sg.phone() ? static_cast<engine::Control&>(column.make<Row>(sg.whole(8))) : column;
  std::vector<SgTabs::Tab> tabs;
  for (const Mode its : MODES_ONLINE) tabs.push_back({std::string(mode_row(its).name)});
  auto& modes = foot.make<SgTabs>(sg, std::move(tabs), mode == Mode::BR ? 1 : 0, SgTabs::Look{}, "PartyModes");
  for (int i = 0; i < 2; ++i) modes.tab(i).set_disabled(!may_choose);
  modes.chosen.connect([this](int index) { _voyage.choose(MODES_ONLINE[static_cast<std::size_t>(index)]); });
  if (sg.phone()) foot.make<Spacer>();
  _start = &foot.make<SgButton>(sg, "", ButtonLook{}, "PartySail");
  show_start(*_start, start);
  _start->pressed.connect([this] { _voyage.begin(""); });
}

void FriendsScreen::add_members(engine::Control& box, const Party& party) {
  SG& sg = _menus.sg;
  const auto along = sg.phone() ? engine::Box::Along::ROW : engine::Box::Along::COLUMN;
  auto& scroll = box.make<SgScroll>(sg, SgScroll::Look{.along = along, .fades = !sg.phone()}, "PartyMembers");
  scroll.set_expand(1.0, 1.0);
  const float thumb = sg.phone() ? 0.0f : 9.0f;  // the room that it takes
  auto& chips =
      scroll.area().make<engine::Panel>(sg.sides({0.0f, 0.0f, thumb, 0.0f})).make<engine::Box>(along, sg.whole(6));
  const auto add = [&](const Party::Member& member) {
    SgChipButton& chip = add_party_chip(sg, chips, party, member);
    if (sg.phone()) chip.chip().set_most(150.0);
    if (!sg.phone()) chip.set_lie(Lie::FILL, Lie::CENTER);
    const std::string& name = member.name;
    if (name != _cabin.state().me.name) chip.pressed.connect([this, name] { ask_about(name); });
    if (name == _cabin.state().me.name) chip.set_interactive(false);
  };
  for (const bool leads : {true, false}) {
    for (const Party::Member& member : party.members) {
      if ((member.name == party.leader) == leads) add(member);
    }
  }
}

}  // namespace kav
