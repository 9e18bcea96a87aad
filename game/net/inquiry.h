// A small question to a server: who is there, and does a ship of ours still sail?
//
// It connects, hears the reply and hangs up. Nobody takes a place for that, and the server keeps nothing of it.
#pragma once

#include <tl/expected.hpp>

#include "game/net/client_transport.h"

namespace kav {

class Inquiry final : ServerLink::User {
 public:
  // A server that is full or has other rules replies, too. With a token in the request, `rejoin` tells whether its ship
  // can still be had.
  Inquiry(engine::Network& network, const engine::Clock& clock, const Build& build, std::string_view host,
          std::uint16_t port, const AuthRequest& request, double patience_s);

  // The reply, or why there is none: "no_reply" in time, "connect_failed". Nothing yet while it is under way.
  using Answer = tl::expected<AuthReply, std::string>;
  const std::optional<Answer>& poll();

 private:
  void connected(const AuthReply& reply) override;
  void disconnected(std::string_view why, const AuthReply* reply) override;
  void snapshot(std::span<const std::uint8_t> /*packet*/) override {}
  void events(std::span<const std::uint8_t> /*packet*/) override {}
  void news(News /*what*/, const engine::Value& /*value*/) override {}

  const engine::Clock& _clock;
  const std::int64_t _until_ms;
  ClientTransport _transport;
  std::optional<Answer> _answer;
};

}  // namespace kav
