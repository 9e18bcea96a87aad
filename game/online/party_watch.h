// The party of a captain who plays online, as it was known last: it stays his while the account service can't be
// reached for a moment, and its last launch can be joined for a while.
#pragma once

#include "engine/clock.h"
#include "game/account/account_state.h"

namespace kav {

class PartyWatch {
 public:
  explicit PartyWatch(const engine::Clock& clock) : _clock(clock) {}

  // In every frame. Returns who has joined the party since the last one; "": nobody.
  std::string frame(const AccountState& account);

  bool is_in(const AccountState& account) const;
  bool has_others(const AccountState& account) const;

  void remember(const PartyLaunch& launch, const AccountState& account);
  std::optional<PartyLaunch> launch() const;  // without its tickets, which were for one try

 private:
  bool is_held(const AccountState& account) const;

  const engine::Clock& _clock;
  std::optional<Party> _party;
  std::int64_t _known_ms = 0;  // when the service last vouched for it
  PartyLaunch _launch;
  std::int64_t _launch_ms = 0;
};

}  // namespace kav
