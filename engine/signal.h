// Typed, synchronous signals.
//
// Listeners are called in the order in which they connected. While a signal is being emitted, a listener
// may connect, disconnect anything, emit again, and destroy itself or the signal; one that connects during
// an emission is first heard in the next. A connection ends with either side: an object that listens with
// its own functions derives from Listener, and a Connection can be kept and undone by hand.
//
// A signal takes memory only once somebody connects. Emitting allocates nothing, but copies what is declared by value
// for each listener: large arguments and texts belong in the signal's type as const references.
#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace engine {

namespace detail {
struct Slot;
class SlotList;
}  // namespace detail

// One connection. It may outlive its signal and its listener; disconnecting twice is harmless.
class Connection {
 public:
  Connection() = default;

  bool connected() const;
  void disconnect();

 private:
  friend class detail::SlotList;
  explicit Connection(std::weak_ptr<detail::Slot> slot) : _slot(std::move(slot)) {}

  std::weak_ptr<detail::Slot> _slot;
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
  friend class detail::SlotList;
  void keep(Connection connection);

  std::vector<Connection> _connections;
};

// The part of a signal that doesn't depend on its arguments.
namespace detail {

// One listener's place in a signal.
struct Slot {
  SlotList* list = nullptr;  // null once disconnected
  Listener* owner = nullptr;
  const void* method = nullptr;  // names a connected member function
  bool once = false;
};

class SlotList {
 public:
  Connection add(std::shared_ptr<Slot> slot);
  Connection find(const Listener& owner, const void* method) const;
  void disconnect(Slot& slot);
  void disconnect_all();
  std::size_t size() const { return _slots.size() - _disconnected; }

  // Hands out, one by one, the listeners that were connected when it began and still are. Slots keep their
  // places until the last emission has ended, and the list lives on when a listener destroys the signal.
  class Emission {
   public:
    explicit Emission(std::shared_ptr<SlotList> list);
    ~Emission();
    Emission(const Emission&) = delete;
    Emission& operator=(const Emission&) = delete;

    Slot* next();  // null at the end

   private:
    const std::shared_ptr<SlotList> _list;
    const std::size_t _end;
    std::size_t _at = 0;
  };

 private:
  void sweep();

  std::vector<std::shared_ptr<Slot>> _slots;
  std::size_t _disconnected = 0;  // of _slots
  int _emissions = 0;
};

// Its address stands for the member function.
template <auto Method>
inline constexpr char METHOD = 0;

}  // namespace detail

template <class... Args>
class Signal {
 public:
  Signal() = default;
  ~Signal() {
    if (_slots) _slots->disconnect_all();
  }
  Signal(const Signal&) = delete;
  Signal& operator=(const Signal&) = delete;

  // Connects a member function: signal.connect<&Hud::on_hit>(hud). The same pair is never connected
  // twice; asking again returns the connection that stands.
  template <auto Method, class T>
  Connection connect(T& listener) {
    const void* method = &detail::METHOD<Method>;
    if (_slots) {
      const Connection standing = _slots->find(listener, method);
      if (standing.connected()) return standing;
    }
    return add({.owner = &listener, .method = method},
               [&listener](Args... args) { (listener.*Method)(std::forward<Args>(args)...); });
  }

  // Connects a closure that ends with `owner`.
  Connection connect(Listener& owner, std::function<void(Args...)> call) {
    return add({.owner = &owner}, std::move(call));
  }
  // Connects a closure that ends only with the signal or by its connection.
  Connection connect(std::function<void(Args...)> call) { return add({}, std::move(call)); }
  // Connects a closure for the next emission only, or until `owner` ends.
  Connection once(Listener& owner, std::function<void(Args...)> call) {
    return add({.owner = &owner, .once = true}, std::move(call));
  }

  std::size_t listeners() const { return _slots ? _slots->size() : 0; }

  void emit(Args... args) {
    if (!_slots) return;
    detail::SlotList::Emission emission(_slots);
    while (detail::Slot* slot = emission.next()) static_cast<Call*>(slot)->call(args...);
  }

 private:
  struct Call : detail::Slot {
    Call(const detail::Slot& slot, std::function<void(Args...)> call) : Slot(slot), call(std::move(call)) {}
    std::function<void(Args...)> call;
  };

  Connection add(const detail::Slot& slot, std::function<void(Args...)> call) {
    if (!_slots) _slots = std::make_shared<detail::SlotList>();
    return _slots->add(std::make_shared<Call>(slot, std::move(call)));
  }

  std::shared_ptr<detail::SlotList> _slots;  // none before the first connection
};

}  // namespace engine
