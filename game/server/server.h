// The dedicated server: one port, one transport, and thirty passes a second over all its rooms.
#pragma once

#include "game/server/lobby.h"

namespace kav {

class Server final : public ServerTransport::Users {
 public:
  struct Setup {
    std::uint16_t port = 0;  // 0: any
    int max_captains = 1;
    Build build;
    LobbySetup lobby;
    ReplicationSetup replication;
  };
  static tl::expected<std::unique_ptr<Server>, std::string> open(engine::Network& network, const engine::Clock& clock,
                                                                 const Models& models, const Setup& setup);

  void pass();  // a thirtieth of a second: polls, steps every room, and sends
  void poll() { _transport->poll(); }

  std::uint16_t port() const { return _transport->port(); }
  const ServerTransport& transport() const { return *_transport; }
  Lobby& lobby() { return *_lobby; }

 private:
  Server() = default;

  Rejoin recognise(const std::string& token) const override { return _lobby->recognise(token); }
  std::vector<RoomInfo> rooms() override { return _lobby->infos(); }
  void admit(AuthRequest& newcomer, const engine::Ip& from, bool is_back, AuthReply& reply) override {
    _lobby->admit(newcomer, from, is_back, reply);
  }
  void joined(int peer, const AuthRequest& captain, bool is_back) override { _lobby->joined(peer, captain, is_back); }
  void left(int peer) override { _lobby->left(peer); }
  void input(int peer, std::span<const std::uint8_t> packet) override;
  void bad_packet(int peer) override;
  void request(int peer, const Request& request) override;

  std::unique_ptr<ServerTransport> _transport;
  std::unique_ptr<Replication> _replication;
  std::unique_ptr<Lobby> _lobby;
};

}  // namespace kav
