// Finds out whether a captain can be made and signed in on the account service, or be deleted again.
#pragma once

#include "game/account/account.h"

namespace kav {

class AccountProbe final : public engine::Listener {
 public:
  AccountProbe(Account& account, const engine::Clock& clock, bool deletes);

  std::optional<int> poll();  // the program's exit code, once the log has the outcome

 private:
  void remove();
  void suggest();
  void create(const std::string& name);
  void end(int code, const std::string& outcome);
  void fail(const std::string& why);

  Account& _account;
  const engine::Clock& _clock;
  const bool _deletes;
  const std::int64_t _start_ms;
  bool _is_asking = false;
  int _names = 0;  // that were taken by somebody just before
  std::optional<int> _code;
};

}  // namespace kav
