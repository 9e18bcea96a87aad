// Typed, synchronous signals.
//
// Listeners are called in the order in which they connected. While a signal is being emitted, a listener
// may connect, disconnect anything and emit again; one that connects during an emission is first heard in
// the next. Emitting allocates nothing. A connection ends with either side: an object that listens with
// its own functions derives from Listener, and a Connection can be kept and undone by hand.
#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <vector>

namespace engine {

// One connection. It may outlive its signal and its listener; disconnecting twice is harmless.
class Connection {
 public:
  Connection() = default;

  bool connected() const;
  void disconnect();

 private:
  template <class...>
  friend class Signal;
  friend class Listener;

  struct Slot {
    virtual ~Slot() = default;
    bool alive = true;
  };
  explicit Connection(std::weak_ptr<Slot> slot) : _slot(std::move(slot)) {}

  std::weak_ptr<Slot> _slot;
};

// Base of an object that listens. What it is connected to ends when it is destroyed.
class Listener {
 public:
  Listener() = default;
  Listener(const Listener&) = delete;
  Listener& operator=(const Listener&) = delete;

 protected:
  ~Listener();

 private:
  template <class...>
  friend class Signal;
  std::vector<Connection> _connections;
};

template <class... Args>
class Signal {
 public:
  Signal() = default;
  Signal(const Signal&) = delete;
  Signal& operator=(const Signal&) = delete;

  // Connects a member function: signal.connect<&Hud::on_hit>(hud). The same pair is never connected
  // twice; asking again returns the connection that stands.
  template <auto Method, class T>
  Connection connect(T& listener);

  // Connects a closure that ends with `owner`.
  Connection connect(Listener& owner, std::function<void(Args...)> call);
  // Connects a closure that ends only with the signal or by its connection.
  Connection connect(std::function<void(Args...)> call);
  // As above, for the next emission only.
  Connection once(Listener& owner, std::function<void(Args...)> call);

  std::size_t listeners() const;
  void emit(Args... args);
};

}  // namespace engine
