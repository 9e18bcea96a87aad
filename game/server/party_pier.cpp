#include "game/server/party_pier.h"

#include "game/account/captain_records.h"

namespace kav {
namespace {

constexpr std::int64_t WAIT_MS = Party::GATHERING_S * 1000, MOST_WAIT_MS = 45'000;
constexpr std::int64_t KNOWN_MS = 3600'000;  // for longer than a harbour can wait for a free sea

}  // namespace

PartyPier::Party& PartyPier::party_of(const Captain& captain) {
  const Passport& passport = captain.passport;
  const auto known = std::ranges::find(_parties, passport.party, &Party::code);
  if (known != _parties.end()) return *known;
  return _parties.emplace_back(Party{passport.party, captain.mode, passport.party_size, _clock.millis()});
}

bool PartyPier::is_waiting(const Captain& captain) const {
  return std::ranges::any_of(_parties, [&](const Party& party) {
    return std::ranges::any_of(party.waiting, [&](const auto& waiting) { return waiting.get() == &captain; });
  });
}

void PartyPier::leave(const Captain& captain) {
  for (Party& party : _parties) {
    std::erase_if(party.waiting, [&](const auto& waiting) { return waiting.get() == &captain; });
  }
}

std::vector<PartyPier::Party*> PartyPier::due() {
  _parties.remove_if([&](const Party& party) {
    return party.harbour >= 0 || party.has_gathered ? waited_ms(party) > KNOWN_MS : party.waiting.empty();
  });
  std::vector<Party*> due;
  for (Party& party : _parties) {
    const bool is_whole = std::ssize(party.waiting) >= party.size;
    if (!party.waiting.empty() && (is_whole || waited_ms(party) >= WAIT_MS)) due.push_back(&party);
  }
  return due;
}

void PartyPier::seated(Party& party, int harbour) {
  party.waiting.clear();
  party.harbour = harbour;
}

bool PartyPier::is_hopeless(const Party& party) const { return waited_ms(party) >= MOST_WAIT_MS; }

void PartyPier::forget(const Party& party) {
  _parties.remove_if([&](const Party& known) { return &known == &party; });
}

}  // namespace kav
