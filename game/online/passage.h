// How a captain gets aboard a server that knows accounts: with a ticket of his own, with one for a launch of his party,
// or as a guest when there is none to be had.
//
// Each way to a server has one. While he stands before it, frame() says what he is to do, and sees to his tickets.
#pragma once

#include "engine/clock.h"
#include "engine/signal.h"
#include "game/account/requests.h"

namespace kav {

class Account;

class Passage final : public engine::Listener {
 public:
  Passage(Account& account, const engine::Clock& clock, Mode mode, const PartyLaunch& launch = {});

  enum class Way {
    WAIT,
    TICKET,  // aboard, by showing `text`
    GUEST,   // aboard without one, now and whenever he tries again
    PARTY,   // to where his party is
    ASHORE,  // because of `text`
    LOST,    // his party has sailed, and he can't follow
  };
  struct Answer {
    Way way = Way::WAIT;
    std::string text;
  };
  Answer frame();

  bool refuse(std::string_view reason, std::string_view why);  // the server does. False: it's no use to try again

 private:
  void ask();
  bool waits_for_last_ship();
  Answer give_up(std::string_view why);
  Answer go_alone() const;

  Account& _account;
  const engine::Clock& _clock;
  const Mode _mode;
  const std::string _launch;  // of his party; "": he sails alone

  std::vector<std::string> _tickets;  // one for each attempt
  bool _had_tickets = false;
  int _refused = 0;                           // tickets
  std::int64_t _rest_ms = 0;                  // until when he keeps away from the server
  std::optional<std::int64_t> _last_ship_ms;  // since when he is taken to be at sea still

  std::optional<std::int64_t> _until;  // when he waits for tickets no longer; none: he doesn't
  bool _has_asked = false;
  std::optional<std::string> _lack;  // why none will come
};

}  // namespace kav
