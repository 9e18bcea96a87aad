// Signing in through a page of the service, where a player shows who he is: it brings his captain to this device, or
// saves the one that he has here.
//
// The page opens in his browser and shows six digits in the end, which he types here. One such flow runs at a time.
#pragma once

#include "engine/clock.h"
#include "engine/signal.h"
#include "game/account/account_book.h"

namespace kav {

class Account;

class PageSignIn final : public engine::Listener {
 public:
  PageSignIn(Account& account, AccountBook& book, const engine::Clock& clock)
      : _account(account), _book(book), _clock(clock) {}

  using Answered = std::function<void(const AccountAnswer<ask::FinishSignIn::Reply>&)>;
  // `purpose` is "signin" or "link", the provider one of those offered. How it ends is told once.
  void begin(engine::Listener& owner, const std::string& purpose, const std::string& provider, Answered answered);
  bool confirm(std::string_view digits);  // false: they aren't wanted, or not six
  void cancel();
  // After "has_account": the captain whom this device has makes room.
  void replace(engine::Listener& owner, Answered answered);

  void poll();
  engine::Signal<const std::string&> page;  // open it. Its address is the service's and safe

 private:
  using Phase = SignInState::Phase;
  using Answer = engine::Signal<const AccountAnswer<ask::FinishSignIn::Reply>&>;

  void set(std::optional<SignInState::Flow> flow);
  void set_phase(Phase phase);
  void on_begun(const AccountAnswer<ask::BeginSignIn::Reply>& answer);
  void wait(std::int64_t seconds);
  void ask_for_end();
  void on_answer(const AccountAnswer<ask::FinishSignIn::Reply>& answer);
  void end(AccountAnswer<ask::FinishSignIn::Reply> how);

  Account& _account;
  AccountBook& _book;
  const engine::Clock& _clock;

  std::optional<SignInState::Flow> _flow;
  std::string _id;      // of the flow, as the service knows it. Outlives it after "has_account"
  std::string _digits;  // that the player has typed
  std::int64_t _since_ms = 0, _next_ms = 0;
  int _number = 0;             // of the flow: answers to an older one don't count
  bool _is_asking = false;     // an answer is under way
  bool _is_uncertain = false;  // one got lost: it may have been the good one
  std::unique_ptr<Answer> _answered;
};

}  // namespace kav
