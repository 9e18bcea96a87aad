#include "game/online/party_watch.h"

namespace kav {
namespace {

constexpr std::int64_t HELD_MS = 120'000, JOINABLE_MS = 90'000;

}  // namespace

std::string PartyWatch::frame(const AccountState& account) {
  if (!account.is_signed_in) return "";
  _known_ms = _clock.millis();
  if (account.party == _party) return "";
  const std::optional<Party> before = std::exchange(_party, account.party);
  if (!before || !_party || (before->code != _party->code && before->leader != _party->leader)) return "";
  for (const Party::Member& member : _party->members) {
    const bool is_new = std::ranges::count(before->members, member.name, &Party::Member::name) == 0;
    if (is_new && member.name != account.me.name) return member.name;
  }
  return "";
}

bool PartyWatch::is_held(const AccountState& account) const {
  const bool may_be_back = !account.is_signed_in && account.link != AccountLink::OFF && account.why.empty();
  return may_be_back && account.has_captain() && _party && _party->members.size() >= 2 &&
         _clock.millis() - _known_ms < HELD_MS;
}

bool PartyWatch::is_in(const AccountState& account) const { return account.party || is_held(account); }

bool PartyWatch::has_others(const AccountState& account) const {
  return account.party ? account.party->members.size() >= 2 : is_held(account);
}

void PartyWatch::remember(const PartyLaunch& launch, const AccountState& account) {
  if (launch.code.empty() || launch.code == _launch.code) return;
  const bool is_told = account.party && account.party->launch.code == launch.code;
  _launch_ms = _clock.millis() - (is_told ? account.party->launch.age_s * 1000 : 0);
  _launch = launch;
  _launch.tickets.clear();
}

std::optional<PartyLaunch> PartyWatch::launch() const {
  const bool is_on = !_launch.code.empty() && _clock.millis() - _launch_ms < JOINABLE_MS;
  return is_on ? std::optional(_launch) : std::nullopt;
}

}  // namespace kav
