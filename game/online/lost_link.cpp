#include "game/online/lost_link.h"

namespace kav {
namespace {

constexpr int MOST_TRIES = 3;
constexpr double PATIENCE_S = 4.0;
constexpr std::int64_t BETWEEN_MS = 2000;

}  // namespace

LostLink::LostLink(engine::Network& network, const engine::Clock& clock, const Build& build, std::string_view host,
                   std::uint16_t port, LostPlace place)
    : _network(network), _clock(clock), _build(build), _host(host), _port(port), _place(std::move(place)) {}

std::optional<OnlineError> LostLink::frame() {
  if (!_inquiry) {
    if (_clock.millis() < _next_ms) return std::nullopt;
    ++_tries;
    _inquiry.emplace(_network, _clock, _build, _host, _port, AuthRequest{.token = _place.token}, PATIENCE_S);
  }
  const auto& answer = _inquiry->poll();
  if (!answer) return std::nullopt;
  if (*answer) {
    const AuthReply& reply = **answer;
    return reply.reason == "update" ? refused(reply, _build) : lost(_place, reply);
  }
  if (_tries == MOST_TRIES) return lost(_place, LossCause::UNREACHABLE);
  _inquiry.reset();
  _next_ms = _clock.millis() + BETWEEN_MS;
  return std::nullopt;
}

}  // namespace kav
