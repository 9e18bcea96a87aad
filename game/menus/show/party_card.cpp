#include "game/menus/show/party_card.h"

#include "game/rules/kav_config.h"
#include "game/ui_kits/show/sg_layout.h"

namespace kav {
namespace {

using engine::Box;
using engine::Lie;
using engine::Row;

constexpr std::array MODES_ONLINE{Mode::QUICK, Mode::BR};
constexpr double LONGEST_CHIP = 150.0, WIDEST = PartyCard::WIDTH - 28.0;  // pt, on a phone and elsewhere

CardLook card_look(const SG& sg) {
  if (sg.phone()) return {.pad = engine::Sides::all(8.0f)};
  return {.pad = {9.0f, 14.0f, 9.0f, 14.0f}, .size = {static_cast<float>(PartyCard::WIDTH), 0.0f}};
}

}  // namespace

PartyCard::PartyCard(Cabin& cabin, NextVoyage& voyage)
    : SgCard(cabin.menus.sg, card_look(cabin.menus.sg), "PartyCard"), _cabin(cabin), _voyage(voyage) {}

void PartyCard::refresh() {
  const Party* const party = _voyage.party();
  const bool may_act = _cabin.is_signed_in() && !_cabin.is_busy();
  const Told now{party ? std::optional(*party) : std::nullopt, _voyage.mode(), _voyage.start(), may_act,
                 may_act && _voyage.may_choose()};
  if (now == _told) return;
  const bool turns = _told && _told->party.has_value() != now.party.has_value();
  _told = now;
  body().clear();
  set_lie(Lie::FILL, party ? Lie::FILL : Lie::START);
  if (party) {
    add_party();
  } else {
    auto& head = body().make<Row>(_sg.whole(8));
    head.make<SgLabel>(_sg, "PARTY", TextRole::HEAD);
    head.make<Spacer>();
    auto& open = head.make<SgButton>(_sg, "PARTY CODE", ButtonLook{.role = TextRole::SMALL}, "PartyCode");
    open.set_disabled(!may_act);
    open.pressed.connect([this] { _cabin.want(Errand::QUIET, ask::OpenParty{_voyage.mode()}); });
  }
  if (turns) turned.emit();
}

void PartyCard::add_party() {
  const bool phone = _sg.phone();
  auto& column = body().make<engine::Column>(_sg.whole(_sg.fd(8.0, 11.0)));
  auto& head = column.make<Row>(_sg.whole(8));
  const std::string code = "Code " + _told->party->code;
  if (phone) {
    head.make<SgLabel>(_sg, "PARTY", TextRole::HEAD);
    head.make<SgChip>(_sg, ChipItems{{.text = code}});
    add_members(head);
  } else {  // the code lies beside LEAVE, so that four captains have room below
    auto& title = head.make<engine::Column>(_sg.whole(4));
    title.set_lie(Lie::START, Lie::CENTER);
    title.make<SgLabel>(_sg, "PARTY", TextRole::HEAD);
    title.make<SgLabel>(_sg, code, TextRole::NAME, SG::CREAM);
    head.make<Spacer>();
    add_members(column);
  }
  auto& leave =
      head.make<SgButton>(_sg, "LEAVE", ButtonLook{.kind = ButtonKind::GHOST, .role = TextRole::SMALL}, "Leave");
  leave.set_disabled(!_told->may_act);
  leave.pressed.connect([this] { _cabin.want(Errand::QUIET, ask::LeaveParty()); });

  auto& foot = column.make<Box>(phone ? Box::Along::ROW : Box::Along::COLUMN, _sg.whole(_sg.fd(8.0, 11.0)));
  std::vector<SgTabs::Tab> tabs;
  for (const Mode mode : MODES_ONLINE) tabs.push_back({std::string(mode_row(mode).name)});
  const int chosen_mode = _told->mode == Mode::BR ? 1 : 0;
  auto& modes = foot.make<SgTabs>(_sg, std::move(tabs), chosen_mode, SgTabs::Look{}, "PartyModes");
  for (int i = 0; i < 2; ++i) modes.tab(i).set_disabled(!_told->may_choose);
  modes.chosen.connect([this](int index) { _voyage.choose(MODES_ONLINE[static_cast<std::size_t>(index)]); });
  if (phone) foot.make<Spacer>();
  auto& start = foot.make<SgButton>(_sg, "", ButtonLook{}, "PartySail");
  show_start(start, _told->start);
  start.pressed.connect([this] { _voyage.begin(""); });
}

void PartyCard::add_members(engine::Control& box) {
  const bool phone = _sg.phone();
  const auto along = phone ? Box::Along::ROW : Box::Along::COLUMN;
  auto& scroll = box.make<SgScroll>(_sg, SgScroll::Look{.along = along, .fades = !phone}, "PartyMembers");
  scroll.set_expand(1.0, 1.0);
  const float thumb = phone ? 0.0f : 9.0f;  // the room that it takes
  auto& room = scroll.area().make<engine::Panel>(_sg.sides({0.0f, 0.0f, thumb, 0.0f}));
  auto& chips = room.make<Box>(along, _sg.whole(6));
  std::vector<Party::Member> members = _told->party->members;
  std::stable_partition(members.begin(), members.end(),
                        [this](const auto& one) { return one.name == _told->party->leader; });
  for (const Party::Member& member : members) {
    SgChipButton& chip = add_party_chip(_sg, chips, *_told->party, member);
    chip.chip().set_most(phone ? LONGEST_CHIP : WIDEST);
    if (!phone) chip.set_lie(Lie::FILL, Lie::CENTER);
    chip.set_interactive(member.name != _cabin.state().me.name);
    chip.pressed.connect([this, name = member.name] { chosen.emit(name); });
  }
}

}  // namespace kav
