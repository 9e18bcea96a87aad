// Requests under way to the account service. Each waits for the link, goes out once, and is answered once, if only with
// "timeout".
#pragma once

#include <deque>
#include <functional>

#include "engine/clock.h"
#include "game/account/requests.h"

namespace kav {

class ServiceLink;

class Correspondence {
 public:
  using Answer = AccountAnswer<engine::Value>;

  struct Letter {
    enum class Kind {
      PLAYERS,   // waits until it can go
      OWN,       // goes at once, and nobody misses its answer
      GREETING,  // the same, but a link on which it isn't answered is no good
    } kind = Kind::PLAYERS;
    std::string_view op;
    std::function<engine::Value()> write;         // what stands in it, asked when it goes; none: it can't
    std::function<bool(const Answer&)> answered;  // false: it isn't settled, and goes out again
    std::int64_t until_ms = 0;
    int id = 0;  // 0: it hasn't gone
  };

  Correspondence(ServiceLink& link, const engine::Clock& clock) : _link(link), _clock(clock) {}

  void post(Letter letter);
  void send_waiting(bool is_signed_in);
  bool hear(const engine::Value& record);  // false: it answers nothing that anybody waits for
  bool has_waiting() const;                // of the player's
  std::int64_t last_sent_ms() const { return _sent_ms; }

  // Those that have waited for too long, and without any hope of a link those that haven't gone. True: the service
  // hasn't answered in time.
  bool expire(bool is_hopeless);
  void fail_sent();  // their link is gone
  void fail_all(std::string_view err);

 private:
  std::string_view send(Letter& letter);
  std::vector<Letter> take(const std::function<bool(const Letter&)>& which);

  ServiceLink& _link;
  const engine::Clock& _clock;
  std::deque<Letter> _letters;  // in the order in which they were posted
  int _last_id = 0;
  std::int64_t _sent_ms = 0;
};

}  // namespace kav
