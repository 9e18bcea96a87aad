// Streams within the program, for tests: perfect until they are cut.
#pragma once

#include <deque>
#include <map>
#include <optional>

#include "engine/net/streams.h"

namespace engine {

// Whoever listens is to be found at any address. Outlives its streams.
class LoopStreams final : public StreamNetwork {
 public:
  std::unique_ptr<Stream> connect(const Address& to) override;
  tl::expected<std::unique_ptr<Acceptor>, std::string> listen(const Address& at) override;

  void cut();                            // all streams, with what is under way
  std::optional<std::size_t> cut_after;  // so many more bytes, in whichever direction
  bool answers = true;                   // false: who connects is kept waiting
  Ip callers = *parse_ip("::1");         // where they are, as whoever accepts them sees it

 private:
  friend class LoopStream;
  friend class LoopAcceptor;

  struct Pipe {  // one direction
    std::deque<std::uint8_t> bytes;
    bool ended = false;
  };
  struct Link {
    Pipe to_acceptor, to_caller;
    bool accepted = false;
  };

  std::map<std::uint16_t, std::deque<std::shared_ptr<Link>>> _waiting;  // by port, for those that are listened at
  std::vector<std::weak_ptr<Link>> _links;
  std::uint16_t _next_port = 50000;
};

}  // namespace engine
