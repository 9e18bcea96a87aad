#include "game/server/server.h"

namespace kav {

tl::expected<std::unique_ptr<Server>, std::string> Server::open(engine::Network& network, const engine::Clock& clock,
                                                                const Models& models, const Setup& setup) {
  std::unique_ptr<Server> server(new Server);
  auto transport = ServerTransport::open(network, clock, {setup.port, setup.max_captains, setup.build}, *server);
  if (!transport) return tl::unexpected(transport.error());
  server->_transport = std::move(*transport);
  server->_replication = std::make_unique<Replication>(*server->_transport, clock, setup.replication);
  server->_lobby = std::make_unique<Lobby>(setup.lobby, models, *server->_transport, *server->_replication, clock);
  return server;
}

void Server::pass() {
  _transport->poll();
  _lobby->step();
  _transport->flush();
}

void Server::joined(int peer, const Arrival& captain) {
  const int replaced = _replication->joined(peer, captain);
  if (replaced != 0) _transport->drop(replaced);
  _lobby->joined(peer, captain, replaced);
}

void Server::left(int peer) {
  _lobby->left(peer);
  _replication->left(peer);
}

void Server::request(int peer, const Request& request) {
  _replication->heard(peer);
  _lobby->request(peer, request);
}

}  // namespace kav
