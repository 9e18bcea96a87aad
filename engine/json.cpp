/*
 * Turns JSON text into a Value and back, leaving the grammar to nlohmann's library. Its SAX parser
 * calls Builder for each scalar, key, start and end in the order of the text. Builder keeps the
 * open lists and maps on a stack, and put() hands a finished value to the innermost one or, when
 * none is open, makes it the result. to_json() copies a Value into the library's ordered type and
 * prints that.
 */
#include <fmt/format.h>

#include <algorithm>
#include <iterator>
#include <limits>
#include <nlohmann/json.hpp>

#include "engine/value.h"

namespace engine {
namespace {

using Json = nlohmann::ordered_json;

// The 65th list or map open at once ends the parsing, which also bounds how deep to_library()
// recurses into a parsed value.
constexpr std::size_t MOST_NESTED = 64;

// Walks a text and shows how far the parser has read, which the parser itself tells only for its own errors.
struct Cursor {
  using iterator_category = std::input_iterator_tag;
  using value_type = char;
  using difference_type = std::ptrdiff_t;
  using pointer = const char*;
  using reference = char;

  const char* at;
  // Points to one count outside the cursor, since the parser works on its own copies.
  std::size_t* bytes_read;

  char operator*() const { return *at; }
  Cursor& operator++() {
    ++at;
    ++*bytes_read;
    return *this;
  }
  bool operator==(const Cursor& other) const { return at == other.at; }
};

// Builds a Value from what the library's parser reports. A function that returns false ends the parsing.
class Builder {
 public:
  // Good for one text per Builder, as neither the count nor the stack is reset.
  tl::expected<Value, JsonError> parse(std::string_view text) {
    const Cursor begin{text.data(), &_bytes_read};
    const Cursor end{text.data() + text.size(), &_bytes_read};
    if (!Json::sax_parse(begin, end, this)) return tl::unexpected(std::move(_error));
    return std::move(_whole);
  }

  bool null() { return put({}); }
  bool boolean(bool b) { return put(b); }
  bool number_integer(std::int64_t i) { return put(i); }
  bool number_unsigned(std::uint64_t i) {
    // Up to 9223372036854775807 a number stays an integer; one more and it becomes a real, which
    // may round it.
    const bool fits = i <= static_cast<std::uint64_t>(std::numeric_limits<std::int64_t>::max());
    return fits ? put(static_cast<std::int64_t>(i)) : put(static_cast<double>(i));
  }
  bool number_float(double r, const std::string&) { return put(r); }
  bool string(std::string& text) { return put(std::move(text)); }
  bool binary(Json::binary_t&) { return false; }  // JSON text has none

  bool start_array(std::size_t) { return open(false); }
  bool end_array() {
    // Taken out before pop_back() destroys the entry; put() must then find the enclosing list or
    // map on top.
    Value::List list = std::move(_open.back().list);
    _open.pop_back();
    return put(std::move(list));
  }

  bool start_object(std::size_t) { return open(true); }
  bool key(std::string& key) {
    // For {"a":[1]} this adds "a" with an empty value, which put() fills once end_array() has
    // popped the list.
    _open.back().map.emplace_back().first = std::move(key);
    return true;
  }
  bool end_object() {
    Value::Map map = std::move(_open.back().map);
    _open.pop_back();
    // The check reads the keys in place, so it has to come before the map is moved away.
    return keys_differ(map) && put(std::move(map));
  }

  bool parse_error(std::size_t bytes_read, const std::string&, const Json::exception& error) {
    const std::string_view what = error.what();  // "[json.exception.parse_error.101] parse error at line 1 …"
    return fail(std::string(what.substr(what.find("] ") + 2)), bytes_read);
  }

 private:
  struct Open {
    bool is_map;
    Value::Map map;  // its last entry waits for its value
    Value::List list;
  };

  bool open(bool is_map) {
    if (_open.size() == MOST_NESTED) return fail(fmt::format("nested deeper than {}", MOST_NESTED), _bytes_read);
    _open.push_back({is_map, {}, {}});
    return true;
  }

  bool put(Value value) {
    if (_open.empty()) {
      _whole = std::move(value);
    } else if (_open.back().is_map) {
      _open.back().map.back().second = std::move(value);
    } else {
      _open.back().list.push_back(std::move(value));
    }
    return true;
  }

  // Sorts instead of searching for each key, since a peer may send very many.
  bool keys_differ(const Value::Map& map) {
    _keys.clear();
    for (const auto& [key, value] : map) _keys.push_back(key);
    std::ranges::sort(_keys);
    const auto twice = std::ranges::adjacent_find(_keys);
    return twice == _keys.end() || fail(fmt::format("the key \"{}\" stands twice in a map", *twice), _bytes_read);
  }

  bool fail(std::string what, std::size_t bytes_read) {
    // From a count to an offset: in [1,x] the x is the fourth byte read and is reported as byte 3.
    _error = {std::move(what), bytes_read - 1};
    return false;
  }

  std::size_t _bytes_read = 0;
  std::vector<Open> _open;
  std::vector<std::string_view> _keys;
  Value _whole;
  JsonError _error;
};

Json to_library(const Value& value) {
  if (value.is_bool()) return value.boolean();
  if (value.is_integer()) return value.integer();
  if (value.is_real()) return value.real();
  if (value.is_text()) return value.text();
  if (value.is_bytes()) return value.bytes();
  if (value.is_list()) {
    Json::array_t list;
    for (const Value& item : value.list()) list.push_back(to_library(item));
    return list;
  }
  if (value.is_map()) {
    Json::object_t map;
    // push_back() appends without the search for an equal key that the library's emplace() makes,
    // so large maps stay cheap.
    for (const auto& [key, item] : value.map()) map.push_back({key, to_library(item)});
    return map;
  }
  return nullptr;
}

}  // namespace

tl::expected<Value, JsonError> parse_json(std::string_view text) { return Builder().parse(text); }

std::string to_json(const Value& value, int indent) {
  // An indent of 0 or less prints a single line, and invalid UTF-8 is replaced instead of
  // throwing.
  return to_library(value).dump(indent > 0 ? indent : -1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace engine
