#include "engine/net/streams.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "engine/net/system_address.h"

namespace engine {
namespace {

class TcpStream final : public Stream {
 public:
  TcpStream(int handle, const Address& other_end, State state) : _handle(handle), _other_end(other_end), _state(state) {
    const int yes = 1;
    if (handle >= 0) setsockopt(handle, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
  }
  ~TcpStream() override {
    if (_state == State::OPEN) flush();
    if (_handle >= 0) close(_handle);
  }

  State poll() override {
    if (_state == State::OPENING) _state = opened();
    if (_state == State::OPEN) flush();
    return _state;
  }

  std::size_t read(std::span<std::uint8_t> room) override {
    if (_state != State::OPEN || room.empty()) return 0;
    const ssize_t size = recv(_handle, room.data(), room.size(), 0);
    if (size > 0) return static_cast<std::size_t>(size);
    if (size == 0 || !is_for_later()) _state = State::ENDED;
    return 0;
  }

  void write(std::span<const std::uint8_t> bytes) override {
    _unsent.insert(_unsent.end(), bytes.begin(), bytes.end());
    if (_state == State::OPEN) flush();
  }
  std::size_t unsent() const override { return _unsent.size(); }

  Address other_end() const override { return _other_end; }

 private:
  static bool is_for_later() { return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR; }

  State opened() {
    pollfd wanted{_handle, POLLOUT, 0};
    if (::poll(&wanted, 1, 0) <= 0) return State::OPENING;  // a signal can interrupt it
    int why = 0;
    socklen_t size = sizeof why;
    return getsockopt(_handle, SOL_SOCKET, SO_ERROR, &why, &size) == 0 && why == 0 ? State::OPEN : State::ENDED;
  }

  // Of a broken link it only forgets what was to be sent: what has come before can still be read.
  void flush() {
    if (_unsent.empty()) return;
    const ssize_t sent = send(_handle, _unsent.data(), _unsent.size(), MSG_NOSIGNAL);
    if (sent < 0 && is_for_later()) return;
    _unsent.erase(_unsent.begin(), sent < 0 ? _unsent.end() : _unsent.begin() + sent);
  }

  const int _handle;
  const Address _other_end;
  State _state;
  std::vector<std::uint8_t> _unsent;
};

class TcpAcceptor final : public Acceptor {
 public:
  explicit TcpAcceptor(int handle) : _handle(handle) {}
  ~TcpAcceptor() override { close(_handle); }

  std::uint16_t port() const override {
    SystemAddress own;
    return getsockname(_handle, own.get(), &own.size) == 0 ? from_system(own).port : 0;
  }

  std::unique_ptr<Stream> accept() override {
    SystemAddress from;
    const int handle = accept4(_handle, from.get(), &from.size, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (handle < 0) return nullptr;
    return std::make_unique<TcpStream>(handle, from_system(from), Stream::State::OPEN);
  }

 private:
  const int _handle;
};

int open_socket(int family) { return socket(family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0); }

bool listen_at(int handle, const Address& at, int family) {
  SystemAddress own = to_system(at, family);
  const int yes = 1, no = 0;
  setsockopt(handle, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);  // or a restart would have to wait
  if (family == AF_INET6) setsockopt(handle, IPPROTO_IPV6, IPV6_V6ONLY, &no, sizeof no);
  return bind(handle, own.get(), own.size) == 0 && ::listen(handle, SOMAXCONN) == 0;
}

}  // namespace

std::unique_ptr<Stream> SystemStreams::connect(const Address& to) {
  const int family = to.ip.is_v4() ? AF_INET : AF_INET6, handle = open_socket(family);
  SystemAddress target = to_system(to, family);
  const bool begun = handle >= 0 && (::connect(handle, target.get(), target.size) == 0 || errno == EINPROGRESS);
  return std::make_unique<TcpStream>(handle, to, begun ? Stream::State::OPENING : Stream::State::ENDED);
}

tl::expected<std::unique_ptr<Acceptor>, std::string> SystemStreams::listen(const Address& at) {
  for (const int family : {AF_INET6, AF_INET}) {  // Ip() means all addresses in both
    if (family == AF_INET6 ? at.ip.is_v4() : !at.ip.is_v4() && at.ip != Ip()) continue;
    const int handle = open_socket(family);
    if (handle < 0) continue;
    auto acceptor = std::make_unique<TcpAcceptor>(handle);
    if (listen_at(handle, at, family)) return acceptor;
  }
  return tl::unexpected(fmt::format("port {}: {}", at.port, std::strerror(errno)));
}

}  // namespace engine
