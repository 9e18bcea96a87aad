// Text-keyed data as it crosses the program's border: JSON, user files, messages.
//
// Inside the program there are structs. A Value is read once, where the data comes in, through getters
// that take a default, and nothing that stands in it can make them fail.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include <utility>
#include <variant>
#include <vector>

namespace engine {

class Value {
 public:
  using Bytes = std::vector<std::uint8_t>;
  using List = std::vector<Value>;
  using Entry = std::pair<std::string, Value>;
  using Map = std::vector<Entry>;  // in the order written

  Value() = default;
  Value(bool b);
  Value(int i);
  Value(std::int64_t i);
  Value(double r);
  Value(const char* text);
  Value(std::string_view text);
  Value(std::string text);
  Value(Bytes bytes);
  Value(List list);
  Value(Map map);

  bool is_none() const;
  bool is_bool() const;
  bool is_integer() const;
  bool is_real() const;
  bool is_number() const { return is_integer() || is_real(); }
  bool is_text() const;
  bool is_bytes() const;
  bool is_list() const;
  bool is_map() const;

  // The value read as a type, or the default when it is of another kind. Whole numbers and reals read as
  // each other, a real toward zero.
  bool boolean(bool otherwise = false) const;
  std::int64_t integer(std::int64_t otherwise = 0) const;
  double real(double otherwise = 0.0) const;
  const std::string& text() const;  // empty when it is no text
  std::string_view text(std::string_view otherwise) const;
  const Bytes& bytes() const;
  const List& list() const&;  // empty when it is no list
  const Map& map() const&;    // empty when it is no map
  // Of a value that is about to end they are taken out, so that a loop over them can go on.
  List list() && { return is_list() ? std::get<List>(std::move(_data)) : List(); }
  Map map() && { return is_map() ? std::get<Map>(std::move(_data)) : Map(); }

  // An entry of a map; the none value when absent.
  const Value& operator[](std::string_view key) const;
  bool has(std::string_view key) const;

  // Writes an entry, replacing one of the same key in its place. What is no map becomes an empty one first.
  void set(std::string_view key, Value value);

  bool operator==(const Value&) const = default;

 private:
  std::variant<std::monostate, bool, std::int64_t, double, std::string, Bytes, List, Map> _data;
};

// JSON text to a value, key order kept. A number without a point or exponent is whole, unless it needs more
// than 64 bits. Nesting deeper than 64 is an error, and so is a key that stands twice in one map.
struct JsonError {
  std::string what;
  std::size_t at = 0;  // byte
};
tl::expected<Value, JsonError> parse_json(std::string_view text);
// Indent 0 gives one line. Bytes are written as a list of numbers, and reals that aren't finite as null.
std::string to_json(const Value& value, int indent = 0);

// A value as bytes and back, for messages and recordings: every kind survives, but reals that aren't finite are none.
// What to_bytes() wouldn't write is nothing, and neither is a value nested deeper than 64. Reading needs no more than
// some 40 times the memory of the bytes.
Value::Bytes to_bytes(const Value& value);
std::optional<Value> parse_bytes(std::span<const std::uint8_t> bytes);

}  // namespace engine
