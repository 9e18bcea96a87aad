// Byte streams: what is written at one end comes out at the other, whole and in order, until the link breaks.
//
// As with datagrams the network is handed in, and nothing waits. A test uses one that exists only in memory
// (engine/net/loop_streams.h); TLS lies over any stream (engine/net/tls.h).
#pragma once

#include "engine/net/datagrams.h"

namespace engine {

class Stream {
 public:
  virtual ~Stream() = default;  // ends it; what the link has taken by then still arrives

  enum class State { OPENING, OPEN, ENDED };  // ENDED: nothing more can be read
  virtual State poll() = 0;                   // moves on whatever is under way

  // How many bytes have come, but no more than there is room for. 0: none for now.
  virtual std::size_t read(std::span<std::uint8_t> room) = 0;
  // Takes them all. What the link has no room for goes out with later calls of poll(), and unsent() tells how much
  // that is: whoever serves strangers ends a stream on which it grows.
  virtual void write(std::span<const std::uint8_t> bytes) = 0;
  virtual std::size_t unsent() const = 0;

  virtual Address other_end() const = 0;
};

class Acceptor {
 public:
  virtual ~Acceptor() = default;

  virtual std::uint16_t port() const = 0;
  virtual std::unique_ptr<Stream> accept() = 0;  // null when nobody waits
};

class StreamNetwork {
 public:
  virtual ~StreamNetwork() = default;

  virtual std::unique_ptr<Stream> connect(const Address& to) = 0;
  // At one of the machine's addresses, or at all of them for Ip(). Port 0 is any that is free.
  virtual tl::expected<std::unique_ptr<Acceptor>, std::string> listen(const Address& at) = 0;
};

// The machine's own, over TCP.
class SystemStreams final : public StreamNetwork {
 public:
  std::unique_ptr<Stream> connect(const Address& to) override;
  tl::expected<std::unique_ptr<Acceptor>, std::string> listen(const Address& at) override;
};

}  // namespace engine
