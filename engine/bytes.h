// Numbers into and out of byte strings, low byte first.
//
// No call needs a check of its own. What has no room is left out and what isn't there reads as 0; from then on ok()
// is false, and it is asked once, at the end.
#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <span>
#include <type_traits>

namespace engine {

class ByteWriter {
 public:
  explicit ByteWriter(std::span<std::uint8_t> room) : _room(room) {}

  bool ok() const { return _ok; }
  std::size_t size() const { return _size; }
  std::span<const std::uint8_t> written() const { return _room.first(_size); }
  void take_back(std::size_t size) { _size = size; }  // what was written since it was so long

  // put<std::uint16_t>(300). Of a number too large for its type the low bits are taken.
  template <std::unsigned_integral T>
  void put(std::type_identity_t<T> number) {
    if (!make_room(sizeof(T))) return;
    for (std::size_t i = 0; i < sizeof(T); ++i) _room[_size++] = static_cast<std::uint8_t>(number >> (8 * i));
  }
  void put(std::span<const std::uint8_t> bytes) {
    if (!make_room(bytes.size())) return;
    std::ranges::copy(bytes, _room.begin() + static_cast<std::ptrdiff_t>(_size));
    _size += bytes.size();
  }

 private:
  bool make_room(std::size_t size) { return _ok = _ok && size <= _room.size() - _size; }

  std::span<std::uint8_t> _room;
  std::size_t _size = 0;
  bool _ok = true;
};

class ByteReader {
 public:
  explicit ByteReader(std::span<const std::uint8_t> bytes) : _left(bytes) {}

  bool ok() const { return _ok; }
  bool at_end() const { return _ok && _left.empty(); }
  void fail() {  // what was read makes no sense
    _ok = false;
    _left = {};
  }

  template <std::unsigned_integral T>
  T take() {
    T number = 0;
    const std::span<const std::uint8_t> bytes = take(sizeof(T));
    for (std::size_t i = 0; i < bytes.size(); ++i) number = static_cast<T>(number | T{bytes[i]} << (8 * i));
    return number;
  }
  std::span<const std::uint8_t> take(std::size_t size) {  // empty when there aren't so many
    if (size > _left.size()) fail();
    const std::span<const std::uint8_t> bytes = _left.first(_ok ? size : 0);
    _left = _left.subspan(bytes.size());
    return bytes;
  }

 private:
  std::span<const std::uint8_t> _left;
  bool _ok = true;
};

}  // namespace engine
