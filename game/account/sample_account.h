// A captain who doesn't exist, with everything that there can be: screens are judged by him, without a service.
#pragma once

#include "game/account/account_state.h"

namespace kav {

struct SampleAccount {
  AccountState state;
  // To a request, which may change what the service knows of him; none: as if nobody had heard it.
  std::function<std::optional<engine::Value>(AccountState& state, std::string_view op, const engine::Value& record)>
      answer;
};
SampleAccount sample_account();

Profile sample_profile();
MatchGains sample_gains();

}  // namespace kav
