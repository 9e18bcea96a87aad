// Tables of constants that are rules of the game. One line both sets a field and enters it in the rules
// digest, so every number stands in one place and none can be left out of the digest.
//
//   const Speeds SPEEDS = table<Speeds>("SPEEDS", [](auto& t) {
//     SET(slow, 5.0);               // SPEEDS.slow
//     t.only("time_to_full", 8.0);  // a rule as well, though no code reads it
//   });
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/maths.h"
#include "game/rules/words.h"

namespace kav {

// A constant as the digest sees it: a letter for its type, then its content. So 1, 1.0, true and "1" all
// differ, and so do a value at the end of one list and the same value at the start of the next.
class Encoded {
 public:
  Encoded(bool flag);
  Encoded(int whole);
  Encoded(std::uint64_t whole);
  Encoded(double real);
  Encoded(engine::Color color);
  Encoded(std::string_view text);
  Encoded(const char* text) : Encoded(std::string_view(text)) {}

  template <class Kind>
  requires std::is_enum_v<Kind> Encoded(Kind kind) : Encoded(word(kind)) {}

  // A struct says by an `encoded(row)` of its own what enters.
  template <class Row>
  requires requires(const Row& row) { encoded(row); }
  Encoded(const Row& row) : Encoded(encoded(row)) {}

  template <class T, std::size_t N>
  Encoded(const std::array<T, N>& items) : Encoded(std::vector<Encoded>(items.begin(), items.end())) {}
  template <class T>
  Encoded(const std::vector<T>& items) : Encoded(std::vector<Encoded>(items.begin(), items.end())) {}
  Encoded(const std::vector<Encoded>& items);

  using Entry = std::pair<Encoded, Encoded>;  // key, value
  Encoded(const std::vector<Entry>& entries);

  const std::string& bytes() const { return _bytes; }

 private:
  void number(char type, std::uint64_t bits);

  std::string _bytes;
};

// For what has no type of its own: list({8.0, 20.0, 20}), map({{"radius", 180.0}, {"wait_s", 40.0}}).
inline Encoded list(const std::vector<Encoded>& items) { return items; }
inline Encoded map(const std::vector<Encoded::Entry>& entries) { return entries; }

// Rules by name, and in this order in the digest, wherever they stand in their file.
using Constants = std::map<std::string_view, Encoded>;

// A table while it is written.
template <class T>
class Table {
 public:
  T value{};

  template <class Field>
  void set(const Encoded& key, Field& field, const std::type_identity_t<Field>& to) {
    field = to;
    only(key, field);
  }
  void only(const Encoded& key, const Encoded& constant) { _entries.emplace_back(key, constant); }

  // Of an array by level or kind, the element of one.
  template <class Kind, class Array = T>
  void at(Kind kind, const typename Array::value_type& to) {
    set(kind, value[static_cast<std::size_t>(kind)], to);
  }
  // The same where the element is a table of its own.
  template <class Kind, class Array = T>
  void at(Kind kind, void (*fill)(Table<typename Array::value_type>&)) {
    Table<typename Array::value_type> element;
    fill(element);
    value[static_cast<std::size_t>(kind)] = element.value;
    only(kind, element.encoded());
  }

  Encoded encoded() const { return _entries; }

 private:
  std::vector<Encoded::Entry> _entries;
};

}  // namespace kav
