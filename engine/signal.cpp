#include "engine/signal.h"

#include <algorithm>

namespace engine {

bool Connection::connected() const {
  const auto slot = _slot.lock();
  return slot && slot->list;
}

void Connection::disconnect() {
  const auto slot = _slot.lock();
  if (slot && slot->list) slot->list->disconnect(*slot);
}

Listener::~Listener() {
  for (Connection& connection : _connections) connection.disconnect();
}

void Listener::keep(Connection connection) {
  // Before the list grows, room is made from what has ended: a listener may connect again and again.
  if (_connections.size() == _connections.capacity()) {
    std::erase_if(_connections, [](const Connection& old) { return !old.connected(); });
  }
  _connections.push_back(std::move(connection));
}

namespace detail {

Connection SlotList::add(std::shared_ptr<Slot> slot) {
  slot->list = this;
  const Connection connection(slot);
  if (slot->owner) slot->owner->keep(connection);
  _slots.push_back(std::move(slot));
  return connection;
}

Connection SlotList::find(const Listener& owner, const void* method) const {
  for (const auto& slot : _slots) {
    if (slot->list && slot->owner == &owner && slot->method == method) return Connection(slot);
  }
  return {};
}

void SlotList::disconnect(Slot& slot) {
  slot.list = nullptr;
  ++_disconnected;
  sweep();
}

void SlotList::disconnect_all() {
  for (const auto& slot : _slots) slot->list = nullptr;
  _disconnected = _slots.size();
  sweep();
}

void SlotList::sweep() {
  while (_emissions == 0 && _disconnected > 0) {
    const auto place = std::ranges::find_if(_slots, [](const auto& slot) { return !slot->list; });
    // Destroyed only when the list is whole again, since what a closure holds may come back here as it ends.
    const std::shared_ptr<Slot> slot = std::move(*place);
    _slots.erase(place);
    --_disconnected;
  }
}

SlotList::Emission::Emission(std::shared_ptr<SlotList> list) : _list(std::move(list)), _end(_list->_slots.size()) {
  ++_list->_emissions;
}

SlotList::Emission::~Emission() {
  --_list->_emissions;
  _list->sweep();
}

Slot* SlotList::Emission::next() {
  while (_at < _end) {
    Slot& slot = *_list->_slots[_at++];
    if (!slot.list) continue;
    if (slot.once) _list->disconnect(slot);  // before the call, which may emit again
    return &slot;
  }
  return nullptr;
}

}  // namespace detail
}  // namespace engine
