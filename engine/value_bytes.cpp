#include <bit>
#include <cmath>

#include "engine/bytes.h"
#include "engine/text.h"
#include "engine/value.h"

namespace engine {
namespace {

// One byte for the kind, then the content. Sizes and whole numbers take seven bits a byte, the lowest first.
enum class Kind : std::uint8_t { NONE, FALSE, TRUE, INTEGER, REAL, TEXT, BYTES, LIST, MAP };

constexpr int MAX_DEPTH = 64;

class Writer {
 public:
  void value(const Value& value) {
    if (value.is_bool()) {
      kind(value.boolean() ? Kind::TRUE : Kind::FALSE);
    } else if (value.is_integer()) {
      kind(Kind::INTEGER);
      const auto bits = static_cast<std::uint64_t>(value.integer());
      number(bits << 1 ^ (value.integer() < 0 ? ~std::uint64_t{0} : 0));  // small ones stay short below 0 as well
    } else if (value.is_real() && std::isfinite(value.real())) {
      kind(Kind::REAL);
      const auto bits = std::bit_cast<std::uint64_t>(value.real());
      for (int i = 0; i < 8; ++i) _out.push_back(static_cast<std::uint8_t>(bits >> (8 * i)));
    } else if (value.is_text()) {
      kind(Kind::TEXT);
      bytes(value.text());
    } else if (value.is_bytes()) {
      kind(Kind::BYTES);
      bytes(value.bytes());
    } else if (value.is_list()) {
      kind(Kind::LIST);
      number(value.list().size());
      for (const Value& item : value.list()) this->value(item);
    } else if (value.is_map()) {
      kind(Kind::MAP);
      number(value.map().size());
      for (const auto& [key, item] : value.map()) {
        bytes(key);
        this->value(item);
      }
    } else {
      kind(Kind::NONE);
    }
  }

  Value::Bytes take() { return std::move(_out); }

 private:
  void kind(Kind kind) { _out.push_back(static_cast<std::uint8_t>(kind)); }
  void number(std::uint64_t n) {
    for (; n > 127; n >>= 7) _out.push_back(static_cast<std::uint8_t>(n | 128));
    _out.push_back(static_cast<std::uint8_t>(n));
  }
  void bytes(const auto& bytes) {
    number(bytes.size());
    _out.insert(_out.end(), bytes.begin(), bytes.end());
  }

  Value::Bytes _out;
};

class Reader {
 public:
  explicit Reader(std::span<const std::uint8_t> bytes) : _in(bytes) {}

  bool at_end() const { return _in.at_end(); }

  Value value(int depth) {
    const auto kind = static_cast<Kind>(_in.take<std::uint8_t>());
    switch (kind) {
      case Kind::NONE:
        return {};
      case Kind::FALSE:
      case Kind::TRUE:
        return kind == Kind::TRUE;
      case Kind::INTEGER: {
        const std::uint64_t n = number();
        return static_cast<std::int64_t>(n >> 1 ^ (n & 1 ? ~std::uint64_t{0} : 0));
      }
      case Kind::REAL:
        return real();
      case Kind::TEXT:
        return text();
      case Kind::BYTES: {
        const std::span<const std::uint8_t> bytes = _in.take(number());
        return Value::Bytes(bytes.begin(), bytes.end());
      }
      case Kind::LIST:
      case Kind::MAP:
        if (depth < MAX_DEPTH) return kind == Kind::LIST ? list(depth + 1) : map(depth + 1);
        break;
    }
    _in.fail();
    return {};
  }

 private:
  std::uint64_t number() {
    std::uint64_t n = 0;
    for (int shift = 0; shift < 64; shift += 7) {
      const auto byte = _in.take<std::uint8_t>();
      n |= std::uint64_t{byte & 127u} << shift;
      if (byte < 128) return n;
    }
    _in.fail();
    return 0;
  }

  Value real() {
    const auto real = std::bit_cast<double>(_in.take<std::uint64_t>());
    if (!std::isfinite(real)) _in.fail();
    return real;
  }

  std::string text() {
    const std::span<const std::uint8_t> bytes = _in.take(number());
    std::string text(bytes.begin(), bytes.end());
    if (encode_utf8(decode_utf8(text)) != text) _in.fail();
    return text;
  }

  // The sizes of lists are believed item by item, so that a lie costs no memory.
  Value list(int depth) {
    Value::List list;
    for (std::uint64_t left = number(); left > 0 && _in.ok(); --left) list.push_back(value(depth));
    return list;
  }
  Value map(int depth) {
    Value::Map map;
    for (std::uint64_t left = number(); left > 0 && _in.ok(); --left) {
      std::string key = text();
      map.emplace_back(std::move(key), value(depth));
    }
    return map;
  }

  ByteReader _in;
};

}  // namespace

Value::Bytes to_bytes(const Value& value) {
  Writer out;
  out.value(value);
  return out.take();
}

std::optional<Value> parse_bytes(std::span<const std::uint8_t> bytes) {
  Reader in(bytes);
  Value value = in.value(0);
  if (!in.at_end()) return std::nullopt;
  return value;
}

}  // namespace engine
