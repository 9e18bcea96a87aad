// A list with its room inside: no allocation, and a record that holds one can be copied like a number.
//
// Adding to a full list is the caller's mistake; ask full() where it can happen. Checked builds end there. Others say
// so in the log and go on without the item, since one match mustn't end all those that run beside it.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace engine {

namespace detail {
void drop_item(std::size_t room);
}

template <class T, std::size_t ROOM>
class FixedList {
 public:
  FixedList() = default;
  constexpr FixedList(std::initializer_list<T> items) {
    for (const T& item : items) push_back(item);
  }

  static constexpr std::size_t room() { return ROOM; }
  constexpr std::size_t size() const { return _size; }
  constexpr bool empty() const { return _size == 0; }
  constexpr bool full() const { return _size == ROOM; }

  constexpr void push_back(const T& item) {
    if (full()) return detail::drop_item(ROOM);
    _items[_size++] = item;
  }
  constexpr void pop_back() { --_size; }
  constexpr void clear() { _size = 0; }
  constexpr void remove(std::size_t index) {  // keeps the order
    for (std::size_t i = index + 1; i < _size; ++i) _items[i - 1] = _items[i];
    --_size;
  }

  constexpr T& operator[](std::size_t index) { return _items[index]; }
  constexpr const T& operator[](std::size_t index) const { return _items[index]; }
  constexpr T& back() { return _items[_size - 1]; }
  constexpr const T& back() const { return _items[_size - 1]; }

  constexpr T* begin() { return _items.data(); }
  constexpr T* end() { return _items.data() + _size; }
  constexpr const T* begin() const { return _items.data(); }
  constexpr const T* end() const { return _items.data() + _size; }

  constexpr operator std::span<const T>() const { return {_items.data(), _size}; }

  constexpr bool operator==(const FixedList& other) const {
    if (_size != other._size) return false;
    for (std::size_t i = 0; i < _size; ++i) {
      if (!(_items[i] == other._items[i])) return false;
    }
    return true;
  }

 private:
  std::array<T, ROOM> _items{};
  std::uint32_t _size = 0;
};

}  // namespace engine
