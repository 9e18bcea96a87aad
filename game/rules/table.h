// Tables of constants that are rules of the game. One line both sets a field and enters it in the rules
// digest, so every number stands in one place and none can be left out of the digest.
//
//   RULE(SPEEDS, [](auto& t) {
//     SET(slow, 5.0);               // SPEEDS.slow
//     t.only("time_to_full", 8.0);  // a rule as well, though no code reads it
//   });
//
// A list runs twice: for the compiler, which works out the values, and once more when the digest is asked for.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <stdexcept>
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

// What a list enters beside the values: nothing while compiling, all of it for the digest.
struct Unread {
  constexpr void add(const auto& /*key*/, const auto& /*constant*/) {}
};
struct Entries : std::vector<Encoded::Entry> {
  void add(const Encoded& key, const Encoded& constant) { emplace_back(key, constant); }
};

template <class List, class Table>
concept Fills = requires(const List& list, Table& table) {
  list(table);
};

// A table while its list fills it.
template <class T, class Read>
class Table {
 public:
  T value{};
  Read entries;
  std::size_t rows = 0;  // of an array, that the list has given

  template <class Field>
  constexpr void set(const auto& key, Field& field, const std::type_identity_t<Field>& to) {
    field = to;
    only(key, field);
  }
  constexpr void only(const auto& key, const auto& constant) { entries.add(key, constant); }

  // Of an array by level or kind, the element of one.
  template <class Kind, class Array = T>
  constexpr void at(Kind kind, const typename Array::value_type& to) {
    ++rows;
    set(kind, value[static_cast<std::size_t>(kind)], to);
  }
  // The same where the element is a table with a list of its own.
  template <class Kind, class List, class Array = T>
  requires Fills<List, Table<typename Array::value_type, Read>>
  constexpr void at(Kind kind, const List& list) {
    ++rows;
    part(kind, value[static_cast<std::size_t>(kind)], list);
  }
  // What holds for every row that the list doesn't give.
  template <class Array = T>
  constexpr void others(const typename Array::value_type& to) {
    rows = value.size();
    value.fill(to);
  }
  template <class Field>
  constexpr void part(const auto& key, Field& field, const auto& list) {
    Table<Field, Read> table;
    list(table);
    field = table.value;
    only(key, table.entries);
  }
};

template <class T>
inline constexpr std::size_t ROWS = 0;  // that a list has to give
template <class Kind, class Row>
inline constexpr std::size_t ROWS<engine::ByKind<Kind, Row>> = engine::KINDS<Kind>;

// A constant is given as it is, or as the list that fills it.
template <class T, class Given>
constexpr T value_of(const Given& given) {
  if constexpr (Fills<Given, Table<T, Unread>>) {
    Table<T, Unread> table;
    given(table);
    if (table.rows < ROWS<T>) throw std::logic_error("A kind lacks its row");  // which the compiler won't have
    return table.value;
  } else {
    return given;
  }
}
template <class T, class Given>
Encoded encoded_as(const Given& given) {
  if constexpr (Fills<Given, Table<T, Entries>>) {
    Table<T, Entries> table;
    given(table);
    return table.entries;
  } else {
    return given;
  }
}

}  // namespace kav
