#include "engine/net/loop_streams.h"

#include <algorithm>

namespace engine {

class LoopStream final : public Stream {
 public:
  using Pipe = LoopStreams::Pipe;

  LoopStream(LoopStreams& network, std::shared_ptr<LoopStreams::Link> link, bool is_caller, const Address& other_end)
      : _network(network),
        _link(std::move(link)),
        _in(is_caller ? _link->to_caller : _link->to_acceptor),
        _out(is_caller ? _link->to_acceptor : _link->to_caller),
        _other_end(other_end) {}
  ~LoopStream() override { _in.ended = _out.ended = true; }

  State poll() override {
    if (_in.ended && _in.bytes.empty()) return State::ENDED;
    return _link->accepted ? State::OPEN : State::OPENING;
  }
  std::size_t read(std::span<std::uint8_t> room) override {
    const std::size_t size = std::min(room.size(), _in.bytes.size());
    const auto end = _in.bytes.begin() + static_cast<std::ptrdiff_t>(size);
    std::copy(_in.bytes.begin(), end, room.begin());
    _in.bytes.erase(_in.bytes.begin(), end);
    return size;
  }
  void write(std::span<const std::uint8_t> bytes) override {
    if (_out.ended) return;
    std::optional<std::size_t>& left = _network.cut_after;
    if (left) bytes = bytes.first(std::min(bytes.size(), *left));
    _out.bytes.insert(_out.bytes.end(), bytes.begin(), bytes.end());
    if (!left || (*left -= bytes.size()) > 0) return;
    left.reset();
    _in.ended = _out.ended = true;
  }
  std::size_t unsent() const override { return 0; }
  Address other_end() const override { return _other_end; }

 private:
  LoopStreams& _network;
  const std::shared_ptr<LoopStreams::Link> _link;
  Pipe &_in, &_out;
  const Address _other_end;
};

class LoopAcceptor final : public Acceptor {
 public:
  LoopAcceptor(LoopStreams& network, std::uint16_t port) : _network(network), _port(port) { network._waiting[port]; }
  ~LoopAcceptor() override {
    for (const auto& link : _network._waiting[_port]) link->to_caller.ended = true;
    _network._waiting.erase(_port);
  }

  std::uint16_t port() const override { return _port; }
  std::unique_ptr<Stream> accept() override {
    auto& waiting = _network._waiting[_port];
    if (waiting.empty() || !_network.answers) return nullptr;
    const std::shared_ptr<LoopStreams::Link> link = std::move(waiting.front());
    waiting.pop_front();
    link->accepted = true;
    return std::make_unique<LoopStream>(_network, link, false, Address{_network.callers, 0});
  }

 private:
  LoopStreams& _network;
  const std::uint16_t _port;
};

std::unique_ptr<Stream> LoopStreams::connect(const Address& to) {
  auto link = std::make_shared<Link>();
  std::erase_if(_links, [](const auto& old) { return old.expired(); });
  _links.push_back(link);
  const auto acceptor = _waiting.find(to.port);
  if (acceptor != _waiting.end()) acceptor->second.push_back(link);
  link->to_caller.ended = acceptor == _waiting.end() && answers;
  return std::make_unique<LoopStream>(*this, link, true, to);
}

tl::expected<std::unique_ptr<Acceptor>, std::string> LoopStreams::listen(const Address& at) {
  const std::uint16_t port = at.port == 0 ? _next_port++ : at.port;
  if (_waiting.contains(port)) return tl::unexpected(std::string("the port is taken"));
  return std::make_unique<LoopAcceptor>(*this, port);
}

void LoopStreams::cut() {
  for (const auto& old : _links) {
    const auto link = old.lock();
    if (link) link->to_caller = link->to_acceptor = {.bytes = {}, .ended = true};
  }
}

}  // namespace engine
