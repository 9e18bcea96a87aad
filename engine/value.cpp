#include "engine/value.h"

#include <algorithm>

#include "engine/maths.h"

namespace engine {
namespace {

const Value NONE;
const std::string NO_TEXT;
const Value::Bytes NO_BYTES;
const Value::List NO_LIST;
const Value::Map NO_MAP;

}  // namespace

Value::Value(bool b) : _data(b) {}
Value::Value(int i) : _data(std::int64_t{i}) {}
Value::Value(std::int64_t i) : _data(i) {}
Value::Value(double r) : _data(r) {}
Value::Value(const char* text) : _data(std::string(text)) {}
Value::Value(std::string_view text) : _data(std::string(text)) {}
Value::Value(std::string text) : _data(std::move(text)) {}
Value::Value(Bytes bytes) : _data(std::move(bytes)) {}
Value::Value(List list) : _data(std::move(list)) {}
Value::Value(Map map) : _data(std::move(map)) {}

bool Value::is_none() const { return std::holds_alternative<std::monostate>(_data); }
bool Value::is_bool() const { return std::holds_alternative<bool>(_data); }
bool Value::is_integer() const { return std::holds_alternative<std::int64_t>(_data); }
bool Value::is_real() const { return std::holds_alternative<double>(_data); }
bool Value::is_text() const { return std::holds_alternative<std::string>(_data); }
bool Value::is_bytes() const { return std::holds_alternative<Bytes>(_data); }
bool Value::is_list() const { return std::holds_alternative<List>(_data); }
bool Value::is_map() const { return std::holds_alternative<Map>(_data); }

bool Value::boolean(bool otherwise) const {
  const bool* b = std::get_if<bool>(&_data);
  return b ? *b : otherwise;
}

std::int64_t Value::integer(std::int64_t otherwise) const {
  if (const std::int64_t* i = std::get_if<std::int64_t>(&_data)) return *i;
  if (const double* r = std::get_if<double>(&_data)) return to_whole(*r, otherwise);
  return otherwise;
}

double Value::real(double otherwise) const {
  if (const double* r = std::get_if<double>(&_data)) return *r;
  if (const std::int64_t* i = std::get_if<std::int64_t>(&_data)) return static_cast<double>(*i);
  return otherwise;
}

const std::string& Value::text() const { return is_text() ? std::get<std::string>(_data) : NO_TEXT; }
std::string_view Value::text(std::string_view otherwise) const { return is_text() ? text() : otherwise; }
const Value::Bytes& Value::bytes() const { return is_bytes() ? std::get<Bytes>(_data) : NO_BYTES; }
const Value::List& Value::list() const& { return is_list() ? std::get<List>(_data) : NO_LIST; }
const Value::Map& Value::map() const& { return is_map() ? std::get<Map>(_data) : NO_MAP; }

const Value& Value::operator[](std::string_view key) const {
  const auto entry = std::ranges::find(map(), key, &Entry::first);
  return entry == map().end() ? NONE : entry->second;
}

bool Value::has(std::string_view key) const { return std::ranges::find(map(), key, &Entry::first) != map().end(); }

void Value::set(std::string_view key, Value value) {
  if (!is_map()) _data = Map();
  Map& map = std::get<Map>(_data);
  const auto entry = std::ranges::find(map, key, &Entry::first);
  if (entry == map.end()) {
    map.emplace_back(key, std::move(value));
  } else {
    entry->second = std::move(value);
  }
}

}  // namespace engine
