// Finds out what has become of a room to which the link is lost, by asking its server a few times.
#pragma once

#include "game/net/inquiry.h"
#include "game/online/online_errors.h"

namespace kav {

class LostLink {
 public:
  LostLink(engine::Network& network, const engine::Clock& clock, const Build& build, std::string_view host,
           std::uint16_t port, LostPlace place);

  std::optional<OnlineError> frame();  // the verdict, once there is one

 private:
  engine::Network& _network;
  const engine::Clock& _clock;
  const Build _build;
  const std::string _host;
  const std::uint16_t _port;
  const LostPlace _place;
  int _tries = 0;
  std::optional<Inquiry> _inquiry;  // none between two
  std::int64_t _next_ms = 0;
};

}  // namespace kav
