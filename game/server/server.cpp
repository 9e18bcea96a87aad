#include "game/server/server.h"

namespace kav {

tl::expected<std::unique_ptr<Server>, std::string> Server::open(engine::Network& network, const engine::Clock& clock,
                                                                const Models& models, const Setup& setup) {
  std::unique_ptr<Server> server(new Server);
  auto transport = ServerTransport::open(network, clock,
                                         {setup.port, setup.max_captains, setup.build, net_trials().tuning}, *server);
  if (!transport) return tl::unexpected(transport.error());
  server->_transport = std::move(*transport);
  server->_replication = std::make_unique<Replication>(*server->_transport, clock, setup.replication);
  server->_lobby = std::make_unique<Lobby>(setup.lobby, models, *server->_transport, *server->_replication, clock);
  return server;
}

void Server::pass() {
  poll();
  _lobby->step();
  _transport->flush();
}

void Server::input(int peer, std::span<const std::uint8_t> packet) {
  if (Captain* const captain = _lobby->captain(peer)) _replication->input(*captain, packet);
}

void Server::bad_packet(int peer) {
  if (Captain* const captain = _lobby->captain(peer)) _replication->bad_packet(*captain);
}

void Server::request(int peer, const Request& request) {
  Captain* const captain = _lobby->captain(peer);
  if (!captain) return;
  _replication->heard(*captain);
  _lobby->request(*captain, request);
}

}  // namespace kav
