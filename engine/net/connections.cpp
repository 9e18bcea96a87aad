#include "engine/net/connections.h"

#include <enet/enet.h>
#include <openssl/rand.h>

#include <algorithm>
#include <cstring>

#include "engine/hash.h"

namespace engine {

// What lies beneath ENet: its datagrams, its clock, and the addresses that it knows only by number.
class EnetWire {
 public:
  EnetWire(std::unique_ptr<Socket> socket, const Clock& clock, int peers)
      : _socket(std::move(socket)), _clock(clock), _ips(static_cast<std::size_t>(peers) + 2) {}

  const ENetHost* host = nullptr;

  std::uint32_t now_ms() const { return static_cast<std::uint32_t>(_clock.millis()); }
  const Ip& ip(std::uint32_t number) const { return _ips[number]; }

  void send(const ENetAddress& to, std::span<const ENetBuffer> pieces) {
    std::size_t size = 0;
    for (const ENetBuffer& piece : pieces) {
      if (piece.dataLength > _datagram.size() - size) return;
      std::memcpy(&_datagram[size], piece.data, piece.dataLength);
      size += piece.dataLength;
    }
    _socket->send({_ips[to.host], to.port}, std::span(_datagram).first(size));
  }

  void flush() { _socket->flush(); }

  int receive(ENetAddress& from, const ENetBuffer& room) {  // 0: nothing has come
    Address sender;
    std::optional<std::size_t> size;
    do {
      size = _socket->receive(sender, {static_cast<std::uint8_t*>(room.data), room.dataLength});
      if (!size) return 0;
    } while (*size == 0);  // to ENet an empty one would be the last
    from = {number_of(sender.ip), sender.port};
    return static_cast<int>(*size);
  }

  // ENet keeps 32 bits of an address, too few for IPv6. So each gets a number for as long as a peer uses it.
  std::uint32_t number_of(const Ip& ip) {
    const auto known = _numbers.find(ip);
    if (known != _numbers.end()) return known->second;
    do {
      _last = _last % (static_cast<std::uint32_t>(_ips.size()) - 1) + 1;  // 0 means any address to ENet
    } while (is_used(_last));
    _numbers.erase(_ips[_last]);
    _ips[_last] = ip;
    _numbers.emplace(ip, _last);
    return _last;
  }

 private:
  struct IpHash {
    std::size_t operator()(const Ip& ip) const {
      return fnv1a({reinterpret_cast<const char*>(ip.bytes.data()), ip.bytes.size()});
    }
  };

  bool is_used(std::uint32_t number) const {
    return host && std::ranges::any_of(std::span(host->peers, host->peerCount), [&](const ENetPeer& peer) {
             return peer.state != ENET_PEER_STATE_DISCONNECTED && peer.address.host == number;
           });
  }

  const std::unique_ptr<Socket> _socket;
  const Clock& _clock;
  std::vector<Ip> _ips;  // by number; there is one more than peers, so that a stranger always gets one
  std::unordered_map<Ip, std::uint32_t, IpHash> _numbers;
  std::uint32_t _last = 0;
  std::array<std::uint8_t, ENET_PROTOCOL_MAXIMUM_MTU> _datagram;
};

namespace {

// ENet asks for datagrams and the time without saying for whom: for the one whose call of it is running.
thread_local EnetWire* calling = nullptr;

class Call {
 public:
  explicit Call(EnetWire& wire) { calling = &wire; }
  ~Call() {
    calling->flush();
    calling = nullptr;
  }
  Call(const Call&) = delete;
};

ENetHost* create(EnetWire& wire, const Connections::Limits& limits) {
  const Call call(wire);
  ENetHost* const host = enet_host_create(nullptr, static_cast<std::size_t>(limits.peers),
                                          static_cast<std::size_t>(limits.channels), 0, 0);
  host->maximumPacketSize = limits.message;
  host->maximumWaitingData = 4 * limits.message;  // for each peer, until what came before it has arrived
  wire.host = host;
  return host;
}

int id_of(const ENetPeer* peer) { return static_cast<int>(reinterpret_cast<std::intptr_t>(peer->data)); }

}  // namespace

Connections::Connections(std::unique_ptr<Socket> socket, const Clock& clock, const Limits& limits)
    : _wire(std::make_unique<EnetWire>(std::move(socket), clock, limits.peers)), _host(create(*_wire, limits)) {}

Connections::~Connections() {
  const Call call(*_wire);
  if (_message) enet_packet_destroy(_message);
  for (const auto& [id, peer] : _peers) enet_peer_disconnect_now(peer, 0);
  enet_host_destroy(_host);
}

ENetPeer* Connections::find(int peer) const {
  const auto found = _peers.find(peer);
  return found == _peers.end() ? nullptr : found->second;
}

int Connections::add(ENetPeer* peer) {
  peer->data = reinterpret_cast<void*>(static_cast<std::intptr_t>(++_last_peer));
  _peers.emplace(_last_peer, peer);
  return _last_peer;
}

int Connections::connect(const Address& to) {
  const Call call(*_wire);
  const ENetAddress address{_wire->number_of(to.ip), to.port};
  ENetPeer* const peer = enet_host_connect(_host, &address, _host->channelLimit, 0);
  return peer ? add(peer) : 0;
}

std::optional<Connections::Event> Connections::next() {
  const Call call(*_wire);
  if (_message) enet_packet_destroy(std::exchange(_message, nullptr));
  ENetEvent event;
  while (enet_host_check_events(_host, &event) > 0 || enet_host_service(_host, &event, 0) > 0) {
    const int peer = id_of(event.peer);
    switch (event.type) {
      case ENET_EVENT_TYPE_CONNECT:
        return Event{Event::Kind::CONNECTED, find(peer) == event.peer ? peer : add(event.peer)};
      case ENET_EVENT_TYPE_RECEIVE:
        _message = event.packet;
        return Event{Event::Kind::MESSAGE, peer, event.channelID, {_message->data, _message->dataLength}};
      case ENET_EVENT_TYPE_DISCONNECT:
        if (_peers.erase(peer) > 0) return Event{Event::Kind::GONE, peer};
        break;
      default:
        break;
    }
  }
  return std::nullopt;
}

void Connections::flush() {
  const Call call(*_wire);
  enet_host_flush(_host);
}

bool Connections::send(int peer, int channel, std::span<const std::uint8_t> message, Delivery delivery) {
  ENetPeer* const to = find(peer);
  if (!to) return false;
  const Call call(*_wire);
  ENetPacket* const packet =
      enet_packet_create(message.data(), message.size(), delivery == Delivery::SURE ? ENET_PACKET_FLAG_RELIABLE : 0);
  if (enet_peer_send(to, static_cast<enet_uint8>(channel), packet) == 0) return true;
  enet_packet_destroy(packet);
  return false;
}

void Connections::part(int peer) {
  const Call call(*_wire);
  if (ENetPeer* const from = find(peer)) enet_peer_disconnect_later(from, 0);
}

void Connections::drop(int peer) {
  const Call call(*_wire);
  if (ENetPeer* const from = find(peer)) enet_peer_disconnect_now(from, 0);
  _peers.erase(peer);
}

void Connections::ping(int peer) {
  const Call call(*_wire);
  if (ENetPeer* const to = find(peer)) enet_peer_ping(to);
}

void Connections::tune(int peer, const Tuning& tuning) {
  const Call call(*_wire);
  ENetPeer* const of = find(peer);
  if (!of) return;
  const auto number = [](int n) { return static_cast<enet_uint32>(n); };
  enet_peer_throttle_configure(of, number(tuning.throttle_interval_ms), number(tuning.throttle_up),
                               number(tuning.throttle_down));
  enet_peer_timeout(of, number(tuning.timeout_tries), number(tuning.timeout_least_ms), number(tuning.timeout_most_ms));
}

std::optional<Connections::Health> Connections::health(int peer) const {
  const ENetPeer* const of = find(peer);
  if (!of || of->state != ENET_PEER_STATE_CONNECTED) return std::nullopt;
  return Health{static_cast<double>(of->roundTripTime), of->packetThrottle < ENET_PEER_PACKET_THROTTLE_SCALE};
}

std::optional<Ip> Connections::ip_of(int peer) const {
  const ENetPeer* const of = find(peer);
  return of ? std::optional(_wire->ip(of->address.host)) : std::nullopt;
}

}  // namespace engine

// --- what ENet has in its own file for the platform ----------------------------------------------------------------
//
// All that the rest of it calls stands here, so neither the library's own version is run nor, of a static library, its
// file linked in.

using engine::calling;

extern "C" {

int enet_initialize() { return 0; }
enet_uint32 enet_time_get() { return calling->now_ms(); }

// Connections are numbered from here on, and a stranger mustn't guess the numbers.
enet_uint32 enet_host_random_seed() {
  enet_uint32 seed = 0;
  RAND_bytes(reinterpret_cast<unsigned char*>(&seed), sizeof seed);
  return seed;
}

// The socket is open before its host is made, and closed after it.
ENetSocket enet_socket_create(ENetSocketType) { return 0; }
int enet_socket_bind(ENetSocket, const ENetAddress*) { return 0; }
int enet_socket_get_address(ENetSocket, ENetAddress*) { return -1; }
int enet_socket_set_option(ENetSocket, ENetSocketOption, int) { return 0; }
void enet_socket_destroy(ENetSocket) {}

int enet_socket_send(ENetSocket, const ENetAddress* to, const ENetBuffer* pieces, std::size_t count) {
  calling->send(*to, {pieces, count});
  return 1;  // 0 would mean "not now"
}
int enet_socket_receive(ENetSocket, ENetAddress* from, ENetBuffer* room, std::size_t) {
  return calling->receive(*from, *room);
}
int enet_socket_wait(ENetSocket, enet_uint32* condition, enet_uint32) {
  *condition = ENET_SOCKET_WAIT_NONE;  // nobody ever waits here
  return 0;
}
}
