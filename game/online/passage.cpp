#include "game/online/passage.h"

#include "game/account/account.h"

namespace kav {
namespace {

constexpr std::int64_t FIRST_TICKETS_MS = 3000, MORE_TICKETS_MS = 1500;  // until they have come
constexpr std::int64_t EARLY_MS = 1100;  // for a server that has just started, to take tickets of that second
constexpr std::int64_t GUEST_MS = 300;
// Whose last word from his old ship got lost is missed there after four seconds, and all have heard of it after seven.
constexpr std::int64_t LAST_SHIP_MS = 7000, AGAIN_MS = 500;
constexpr std::int64_t BEHIND_LEADER_MS = 500;  // whoever comes first may sail at once

}  // namespace

Passage::Passage(Account& account, const engine::Clock& clock, Mode mode, const PartyLaunch& launch)
    : _account(account), _clock(clock), _mode(mode), _launch(launch.code), _tickets(launch.tickets) {
  const bool is_led = account.state().party && !account.state().leads_party();
  if (!_launch.empty() && is_led) _rest_ms = clock.millis() + BEHIND_LEADER_MS;
}

Passage::Answer Passage::frame() {
  const std::int64_t now_ms = _clock.millis();
  if (now_ms < _rest_ms) return {};
  if (_refused > 1) return _launch.empty() ? go_alone() : Answer{Way::LOST};
  if (!_tickets.empty()) {
    _until.reset();
    _had_tickets = true;
    Answer answer{Way::TICKET, std::move(_tickets.back())};
    _tickets.pop_back();
    return answer;
  }
  if (!_until) {
    _until = now_ms + (_had_tickets ? MORE_TICKETS_MS : FIRST_TICKETS_MS);
    _has_asked = false;
    _lack.reset();
  } else if (_lack) {
    return give_up(*_lack);
  }
  if (now_ms >= *_until) return give_up("timeout");
  if (_has_asked) return {};
  const AccountState& account = _account.state();
  if (!account.is_signed_in) return account.link == AccountLink::CONNECTING ? Answer() : give_up("down");
  if (_launch.empty() && account.party) return {Way::PARTY};
  ask();
  return {};
}

void Passage::ask() {
  _has_asked = true;
  const auto answered = [this, until = _until](const AccountAnswer<ask::Tickets::Reply>& answer) {
    if (_until != until) return;  // he has waited in vain
    if (answer) _tickets = answer->tickets;
    if (_tickets.empty()) _lack = answer ? "" : answer.error().err;
  };
  _launch.empty() ? _account.ask(*this, ask::Tickets{_mode}, answered)
                  : _account.ask(*this, ask::PartyTickets{_launch}, answered);
}

bool Passage::refuse(std::string_view reason, std::string_view why) {
  if (reason == "elsewhere") return waits_for_last_ship();
  if (reason != "ticket") return false;
  ++_refused;
  _tickets.clear();  // those that came with it are no better
  _rest_ms = _clock.millis() + (_refused > 1 ? GUEST_MS : why == "early" ? EARLY_MS : 0);
  return true;
}

// He has just left it, perhaps, and asks again. False: for so long only another device of his can be at sea.
bool Passage::waits_for_last_ship() {
  const std::int64_t now_ms = _clock.millis();
  if (!_last_ship_ms) _last_ship_ms = now_ms;
  _rest_ms = now_ms + AGAIN_MS;
  _until.reset();
  return now_ms - *_last_ship_ms < LAST_SHIP_MS;
}

Passage::Answer Passage::give_up(std::string_view why) {
  if (!_launch.empty()) return {Way::LOST};
  if (why == "at_sea") return waits_for_last_ship() ? Answer() : Answer{Way::ASHORE, "Your ship is still at sea"};
  if (!_had_tickets) {
    if (why == "rate") return {Way::ASHORE, "Slow down a moment"};
    if (why == "not_leader" || _account.state().party_is_current()) return {Way::PARTY};
  }
  return go_alone();
}

// Unless there are others who would miss him.
Passage::Answer Passage::go_alone() const {
  const std::optional<Party>& party = _account.state().party;
  return {party && party->members.size() >= 2 ? Way::PARTY : Way::GUEST};
}

}  // namespace kav
