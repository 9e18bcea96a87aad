#include "game/menus/show/party_line.h"

#include "game/ui_kits/show/sg_layout.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {
namespace {

constexpr double HEIGHT = 64.0, LONGEST_CHIP = 160.0, GAP = 8.0;  // pt

std::string_view word_for(const Party::Member& member) {
  if (member.can_sail) return "";
  return member.why == "sea" ? "at sea" : member.why == "away" ? "away" : member.why == "update" ? "update" : "";
}

// What others want of him.
std::string news_of(const AccountState& account) {
  const auto& requests = account.requests_in;
  if (requests.size() > 1) return fmt::format("{} friend requests", requests.size());
  if (!requests.empty()) return requests.front() + " asks to be friends";
  return account.invites.empty() ? "" : account.invites.front().from + " invites you";
}

CardLook line_look(bool has_news) {
  return {.rope = has_news ? SG::CREAM : SG::ROPE_HEMP,
          .pad = {14.0f, 0.0f, 14.0f, 0.0f},
          .size = {0.0f, static_cast<float>(HEIGHT)}};
}

}  // namespace

SgChipButton& add_party_chip(SG& sg, engine::Control& row, const Party& party, const Party::Member& member) {
  const bool leads = member.name == party.leader;
  const std::string_view word = word_for(member);
  ChipItems items{{.text = member.name}};
  if (!word.empty()) items.push_back({.text = word, .color = SG::DIM});
  auto& chip =
      row.make<SgChipButton>(sg, items, ChipLook{.height = 48.0, .cream = leads}, fmt::format("Chip_{}", member.name));
  chip.chip().lead(std::make_unique<SgPorthole>(sg, 32.0, PortholeLook{.text = member.name, .cream = leads}));
  chip.set_quiet(!member.can_sail);
  return chip;
}

void show_start(SgButton& button, const NextVoyage::Start& start) {
  constexpr std::size_t LONG = 10;
  button.set_look({.kind = ButtonKind::PRIMARY,
                   .xl = true,
                   .role = start.text.size() > LONG ? std::optional(TextRole::HEAD) : std::nullopt,
                   .width = 250.0});
  button.set_text(start.text);
  button.set_disabled(!start.is_ready);
}

PartyLine::PartyLine(Cabin& cabin, const NextVoyage& voyage)
    : Panel(engine::Sides{}, "PartyLine"), _cabin(cabin), _voyage(voyage) {}

void PartyLine::refresh() {
  const AccountState& account = _cabin.state();
  const Party* const party = _voyage.party();
  const Shown now{.kind = party                  ? Kind::PARTY
                          : account.is_signed_in ? Kind::ALONE
                                                 : Kind::GUEST,
                  .name = account.me.name,
                  .party = party ? std::optional(*party) : std::nullopt,
                  .is_current = account.party_is_current(),
                  .news = news_of(account)};
  if (now == _shown) return;
  _shown = now;
  clear();
  switch (now.kind) {
    case Kind::GUEST:
      return add_guest();
    case Kind::ALONE:
      return add_captain(now);
    case Kind::PARTY:
      return add_party(now);
  }
}

void PartyLine::add_guest() {
  SG& sg = _cabin.menus.sg;
  auto& card = make<SgCardButton>(sg, line_look(false), "GuestLine");
  card.body().make<SgLabel>(sg, "Guest · stats not saved", TextRole::NAME, SG::LAB);
  card.pressed.connect([this] { guest_pressed.emit(); });
}

void PartyLine::add_captain(const Shown& shown) {
  MenuLayer& menus = _cabin.menus;
  SG& sg = menus.sg;
  auto& card = make<SgCardButton>(sg, line_look(!shown.news.empty()), "InviteLine");
  card.pressed.connect([&menus] { menus.show_over(ScreenKey::FRIENDS); });
  auto& row = card.body().make<engine::Row>(sg.whole(10));
  row.make<SgPorthole>(sg, 34.0, PortholeLook{.text = shown.name, .cream = true});
  row.make<SgLabel>(sg, shown.name, TextRole::NAME, SG::TXT);
  row.make<Spacer>();
  if (!shown.news.empty()) {
    row.make<SgLabel>(sg, shown.news, TextRole::NAME, SG::CREAM);
    return;
  }
  row.make<SgAddSlot>(sg, true);
  row.make<SgLabel>(sg, "Invite friends to play against", TextRole::NAME, SG::LAB);
}

void PartyLine::add_party(const Shown& shown) {
  const Party& party = *shown.party;
  MenuLayer& menus = _cabin.menus;
  SG& sg = menus.sg;
  const auto to_friends = [&menus] { menus.show_over(ScreenKey::FRIENDS); };
  auto& card = make<SgCard>(sg, line_look(!shown.news.empty()), "PartyCard");
  auto& row = card.body().make<engine::Row>(sg.whole(GAP));
  const std::string_view state = shown.is_current ? "Party" : "Reconnecting…";
  auto& title = row.make<SgLabel>(sg, state, TextRole::LAB, SG::LAB, TextLook{}, "PartyState");

  const std::size_t count = std::min(party.members.size(), sg.phone() ? std::size_t{3} : std::size_t{4});
  std::vector<SgChip*> chips;
  for (std::size_t i = 0; i < count; ++i) {
    SgChipButton& chip = add_party_chip(sg, row, party, party.members[i]);
    chip.pressed.connect(to_friends);
    chips.push_back(&chip.chip());
  }
  double room = sg.generic_page().size.x / sg.K() - 28.0 - title.min_size().x / sg.K() - GAP - 48.0 - GAP;
  if (const std::size_t others = party.members.size() - count; others > 0) {
    const std::string number = fmt::format("+{}", others);
    auto& more = row.make<SgChipButton>(sg, ChipItems{{.text = number}}, ChipLook{.height = 48.0}, "MoreChip");
    more.pressed.connect(to_friends);
    room -= more.min_size().x / sg.K() + GAP;
  }
  fit_chips(sg, chips, room, LONGEST_CHIP, GAP);
  row.make<Spacer>();
  auto& add = row.make<SgCardButton>(sg, CardLook{.cell = true, .pad = {}, .size = {48.0f, 48.0f}}, "AddToParty");
  add.body().make<SgAddSlot>(sg, true);
  add.set_lie(engine::Lie::END, engine::Lie::CENTER);
  add.pressed.connect(to_friends);
}

}  // namespace kav
