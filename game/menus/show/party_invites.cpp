#include "game/menus/show/party_invites.h"

#include "game/online/online_flow.h"
#include "game/rules/kav_config.h"

namespace kav {
namespace {

constexpr double CALM_S = 0.25;  // in which the player does nothing that a popup would spoil
constexpr double SENT_S = 60.0, DECLINED_S = 600.0;

std::string title_of(const std::string& from) { return from + " INVITES YOU"; }

std::string match_of(const Invite& invite) {
  return invite.mode ? fmt::format("{} · {} SHIPS", mode_row(*invite.mode).name, mode_row(*invite.mode).ships) : "";
}

}  // namespace

PartyInvites::PartyInvites(Cabin& cabin, NextVoyage& voyage) : _cabin(cabin), _voyage(voyage) {
  cabin.account.invited.connect(*this, [this](const std::string& who) {
    std::erase(_waiting, who);
    if (!_declined.contains(who)) _waiting.push_back(who);
    _calm_s = 0.0;  // the account's list has it in a moment
  });
}

const Invite* PartyInvites::from(const std::string& who) const {
  const auto& invites = _cabin.state().invites;
  const auto its = std::ranges::find(invites, who, &Invite::from);
  return its == invites.end() ? nullptr : &*its;
}

void PartyInvites::frame(double dt) {
  _time += dt;
  const auto is_over = [this](const auto& entry) { return entry.second <= _time; };
  std::erase_if(_declined, is_over);
  if (std::erase_if(_sent, is_over) > 0) _cabin.menus.refresh();

  const bool is_busy = _cabin.menus.current_screen() == ScreenKey::POPUP || _cabin.menus.ui.writing();
  _calm_s = is_busy ? 0.0 : _calm_s + dt;
  if (_waiting.empty() || _calm_s < CALM_S) return;
  const OnlineState state = _cabin.online.status().state;
  const bool is_at_sea = state >= OnlineState::LOADING && state <= OnlineState::PLAYING;
  std::erase_if(_waiting, [&](const std::string& who) { return is_at_sea || !from(who); });
  if (_waiting.empty() || !is_welcome()) return;
  const Invite invite = *from(_waiting.front());
  _waiting.erase(_waiting.begin());
  ask(invite);
}

bool PartyInvites::is_welcome() const {
  using enum ScreenKey;
  const std::optional<ScreenKey> screen = _cabin.menus.current_screen();
  if (screen && *screen != PAUSE) {
    constexpr std::array CALM{TITLE, CONNECT, RESULTS, PROFILE, FRIENDS, BOARDS};
    return std::ranges::count(CALM, *screen) > 0;
  }
  const OnlineState state = _cabin.online.status().state;
  return state == OnlineState::HARBOUR || (state >= OnlineState::DEAD && state <= OnlineState::WON);
}

void PartyInvites::ask(const Invite& invite) {
  MenuLayer& menus = _cabin.menus;
  const bool interrupts = !menus.current_screen();
  if (interrupts) menus.pause_wanted.emit();
  const std::string who = invite.from;
  menus.ask({.id = "invite",
             .title = title_of(who),
             .who = who,
             .sub = match_of(invite),
             .buttons = {{.text = "JOIN",
                          .press = [this, who] { join(who); },
                          .kind = ButtonKind::PRIMARY,
                          .stays = true,
                          .name = "InviteJoin"},
                         {.text = "NO", .press = [this, who] { decline(who); }, .name = "InviteNo"}},
             .focus = std::nullopt,  // Space is also the broadside
             .lock_s = Popup::ASKS_UNBIDDEN,
             .frame =
                 [this, who](double) {
                   PopupScreen& popup = _cabin.menus.popup();
                   const Invite* const still = from(who);
                   still ? popup.write(&Popup::sub, match_of(*still)) : popup.finish("invite");
                 },
             .back =
                 [this, who] {
                   _cabin.menus.close_popup();
                   decline(who);
                 },
             .closed =
                 [&menus, interrupts] {
                   if (interrupts) menus.resume_pressed.emit();
                 }});
}

void PartyInvites::join(const std::string& from) {
  std::erase(_waiting, from);
  const auto refused = [this, from](const AccountRefusal& refusal) {
    MenuLayer& menus = _cabin.menus;
    if (!menus.popup().is_open("invite")) return;
    const std::string words = refusal_words(Errand::JOIN, refusal);
    menus.ask({.id = "invite_refused",
               .title = title_of(from),
               .who = from,
               .status = words,
               .buttons = {{.text = "CLOSE"}},
               .continues = true});
  };
  _cabin.want(
      Errand::JOIN, ask::JoinParty{from}, [this](const Done&) { _voyage.join_party(); }, refused);
}

void PartyInvites::decline(const std::string& from) {
  std::erase(_waiting, from);
  _declined[from] = _time + DECLINED_S;
  _cabin.account.ask(ask::DeclineInvite{from});
}

void PartyInvites::send(const std::string& to) {
  if (_cabin.is_busy()) return;
  _sent[to] = _time + SENT_S;
  _cabin.want(Errand::INVITE, ask::InviteToParty{to, _voyage.mode()}, {},
              [this, to](const AccountRefusal&) { _sent.erase(to); });
}

}  // namespace kav
