// One attempt to reach the account service: each of its addresses on each of its ports, one after the other, until one
// answers with the right certificate.
#pragma once

#include "engine/clock.h"
#include "engine/net/tls.h"
#include "game/account/endpoint.h"

namespace kav {

class Dial {
 public:
  struct Ways {
    engine::Network& names;
    engine::StreamNetwork& streams;
    const engine::Clock& clock;
  };
  // After `failures` in a row, others come first. So does the port that worked last.
  Dial(const Ways& ways, const AccountEndpoint& service, int good_port, int failures);

  enum class State { DIALLING, THROUGH, FAILED };
  State poll();

  static constexpr std::string_view STRANGER = "certificate";  // somebody has answered who isn't the service
  // "resolve", "tcp", "tls" or STRANGER: the farthest that any has come.
  std::string_view how_far() const { return _how_far; }
  int port() const { return _candidates[_at].port; }  // THROUGH
  std::unique_ptr<engine::Stream> take_stream() { return std::move(_stream); }

 private:
  void find_candidates(std::vector<engine::Ip> ips);
  State resolve();
  State connect();

  const Ways _ways;
  const AccountEndpoint _service;
  const int _good_port, _failures;
  const std::int64_t _start_ms;
  const std::unique_ptr<engine::Tls> _tls;  // null: the pins are none
  std::unique_ptr<engine::Lookup> _lookup;

  std::vector<engine::Address> _candidates;
  std::size_t _at = 0;
  std::unique_ptr<engine::Stream> _stream;
  bool _is_secure = false;         // TLS lies over it
  std::int64_t _candidate_ms = 0;  // since when it is tried
  bool _any_timed_out = false;     // in this round: another one may do better
  std::string_view _how_far = "resolve";
};

}  // namespace kav
