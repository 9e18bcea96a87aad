// The connection to the account service: when it is tried and with what patience, and the records that go over it.
#pragma once

#include "engine/random.h"
#include "game/account/dial.h"
#include "game/account/frames.h"

namespace kav {

class ServiceLink {
 public:
  ServiceLink(const Dial::Ways& ways, AccountEndpoint service);

  void poll(bool is_wanted, int good_port);
  bool is_up() const { return _stream != nullptr; }
  bool is_dialling() const { return _dial != nullptr; }
  const std::string& fail() const { return _fail; }  // what went wrong last, in a word; "" when all is well
  int port() const { return _port; }                 // that answered last; 0: none yet

  std::optional<engine::Value> next();     // a record that has come
  bool send(const engine::Value& record);  // false: it is too long

  void drop();  // nothing is wrong with it
  // Something is, and the next try comes after a pause that grows each time until the link has served(). The service
  // can ask for a longer one, which only insist() ends.
  void lose(std::string why, std::int64_t asked_s = 0);
  void served() { _patience = 0; }
  void hurry();   // there is something to say
  void insist();  // the player wants it, or the machine has slept
  bool has_to_wait() const { return _ways.clock.millis() < _asked_until_ms; }

 private:
  const Dial::Ways _ways;
  const AccountEndpoint _service;
  engine::Random _rng;  // or all who have lost a service would be back in the same moment

  std::unique_ptr<Dial> _dial;
  std::unique_ptr<engine::Stream> _stream;
  FrameReader _reader{LONGEST_FRAME};
  std::string _fail;
  int _port = 0;
  int _failed_dials = 0;      // in a row
  std::size_t _patience = 0;  // which pause comes next
  std::int64_t _next_try_ms = 0, _asked_until_ms = 0;
};

}  // namespace kav
