#include "game/menus/show/cabin.h"

namespace kav {

Cabin::Cabin(MenuLayer& its_menus, OnlineFlow& its_online, Account& its_account)
    : menus(its_menus), online(its_online), account(its_account) {
  account.changed.connect(*this, [this](AccountNews) { _is_news = true; });
  account.party_out.connect(*this, [this](const std::string& why) {
    if (why != "kicked") return;
    _party.reset();
    menus.tell("Removed from the party");
  });
  account.name_forced.connect(*this, [this](const std::string&) { menus.tell("Your name was changed"); });
  account.kicked.connect<&Cabin::on_kicked>(*this);
  account.sign_in().page.connect(*this, [this](const std::string& page) { menus.page_wanted.emit(page); });
}

void Cabin::check_in() {
  if (!online.serves_accounts()) return;
  state().has_captain() ? account.open() : menus.show_over(ScreenKey::NAME);
}

void Cabin::show_profile(const std::string& who) {
  _profiled = who == state().me.name ? "" : who;
  menus.show_over(ScreenKey::PROFILE);
}

void Cabin::on_kicked(const std::string& why) {
  if (why != "signed_out" && why != "deleted") return;
  menus.leave_account();
  if (why == "signed_out") menus.tell("Signed out");
}

void Cabin::frame() {
  const OnlineStatus& status = online.status();
  const bool is_told = std::exchange(_notice, status.notice.number) == status.notice.number;
  if (!is_told && status.state == OnlineState::TITLE) menus.tell(status.notice.text);  // at sea the HUD does it
  if (!std::exchange(_is_news, false)) return;
  follow_party();
  if (is_signed_in() || !state().has_captain()) _standing = state().me.standing;
  if (!has_accounts()) menus.leave_account();
  menus.refresh();
}

void Cabin::set_busy(bool on) {
  menus.is_busy = on;
  _is_news = true;
}

void Cabin::tell_refusal(Errand errand, const AccountRefusal& refusal) { menus.refuse(refusal_words(errand, refusal)); }

void Cabin::follow_party() {
  if (!state().is_signed_in) return;
  if (_party && state().party) {
    const std::string news = party_news(*_party, *state().party, state().me.name);
    if (!news.empty()) menus.tell(news);
  }
  _party = state().party;
}

NoServiceCard::NoServiceCard(Cabin& cabin)
    : SgCard(cabin.menus.sg, CardLook{.light = DANGER_LIGHT, .size = {300.0f, 0.0f}}, "NoService"), _cabin(cabin) {
  centre(*this);
  set_lie(engine::Lie::CENTER, engine::Lie::CENTER);
  auto& column = body().make<engine::Column>(_sg.whole(12.0));
  column.make<SgLabel>(_sg, NO_SERVICE, TextRole::LINE, SG::TXT, TextLook{.align = engine::Align::CENTER});
  _retry = &column.make<SgButton>(_sg, "RETRY", ButtonLook{.kind = ButtonKind::PRIMARY}, "Retry");
  _retry->pressed.connect([&account = cabin.account] { account.open(); });
}

void NoServiceCard::refresh(bool is_needed) {
  set_visible(is_needed);
  _retry->set_disabled(_cabin.state().link == AccountLink::CONNECTING);
}

std::string party_news(const Party& before, const Party& now, std::string_view me) {
  using Names = std::vector<std::string>;
  const auto names = [](const Party& party) {
    Names found;
    for (const Party::Member& member : party.members) found.push_back(member.name);
    return found;
  };
  const auto missing = [](const Names& from, const Names& in) {
    Names found;
    std::ranges::copy_if(from, std::back_inserter(found),
                         [&](const auto& name) { return std::ranges::find(in, name) == in.end(); });
    return found;
  };
  const Names old_names = names(before), new_names = names(now);
  const Names came = missing(new_names, old_names), left = missing(old_names, new_names);
  // Somebody has taken another name.
  const bool renamed = came.size() == 1 && left.size() == 1 && old_names.size() == new_names.size() &&
                       std::ranges::find(old_names, left[0]) - old_names.begin() ==
                           std::ranges::find(new_names, came[0]) - new_names.begin();
  if (now.leader != before.leader && !(renamed && before.leader == left[0] && now.leader == came[0])) {
    if (now.leader == me) return "You lead the party";
    if (!now.leader.empty()) return now.leader + " leads the party";
  }
  if (renamed) return "";
  const auto other = [&](const std::string& name) { return name != me; };
  if (const auto newcomer = std::ranges::find_if(came, other); newcomer != came.end()) {
    return *newcomer + " joined the party";
  }
  const auto leaver = std::ranges::find_if(left, other);
  return leaver == left.end() ? "" : *leaver + " left the party";
}

}  // namespace kav
