#include "game/net/inquiry.h"

namespace kav {

Inquiry::Inquiry(engine::Network& network, const engine::Clock& clock, const Build& build, std::string_view host,
                 std::uint16_t port, const AuthRequest& request, double patience_s)
    : _clock(clock),
      _until_ms(clock.millis() + std::lround(patience_s * 1000.0)),
      _transport(network, clock, build, *this) {
  _transport.connect(host, port, request, false);
}

const std::optional<Inquiry::Answer>& Inquiry::poll() {
  _transport.poll();
  if (!_answer && _clock.millis() >= _until_ms) disconnected("no_reply", nullptr);
  return _answer;
}

void Inquiry::connected(const AuthReply& reply) {
  _answer = reply;
  _transport.close();
}

void Inquiry::disconnected(std::string_view why, const AuthReply* reply) {
  _answer = reply ? Answer(*reply) : tl::unexpected(std::string(why));
  _transport.close();
}

}  // namespace kav
