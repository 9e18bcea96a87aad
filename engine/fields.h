// Messages as lists of fields.
//
// A message is a struct and one function that names its fields in the order of their bytes:
//
//   void fields(auto& io, Either<Hit> auto& hit) {
//     io("target", hit.target, SHIP);
//     io("damage", hit.damage, TENTHS);
//   }
//
// Writing, reading, checking, the name of the field that failed and the digest of the whole format come from that
// one list. The third argument is the field's kind: how a value becomes bytes, and which bytes are none. A kind has
// write(), read() and a NAME.
#pragma once

#include <fmt/format.h>

#include <limits>
#include <string_view>
#include <type_traits>

#include "engine/bytes.h"
#include "engine/hash.h"

namespace engine {

// M to read into, const M to write from.
template <class T, class M>
concept Either = std::is_same_v<std::remove_const_t<T>, M>;

class FieldWriter {
 public:
  explicit FieldWriter(ByteWriter& out) : _out(out) {}

  template <class T, class Kind>
  void operator()(std::string_view /*name*/, const T& value, const Kind& kind) {
    kind.write(_out, value);
  }

 private:
  ByteWriter& _out;
};

class FieldReader {
 public:
  explicit FieldReader(ByteReader& in) : _in(in) {}

  std::string_view failed() const { return _failed; }  // the first field that was none; empty when all is well
  void end() {                                         // there must be nothing more
    if (_failed.empty() && !_in.at_end()) _failed = "end";
  }

  template <class T, class Kind>
  void operator()(std::string_view name, T& value, const Kind& kind) {
    if (_failed.empty() && !(kind.read(_in, value) && _in.ok())) _failed = name;
  }

 private:
  ByteReader& _in;
  std::string_view _failed;
};

// Changes when a field comes, goes, moves or becomes another kind.
class FieldDigest {
 public:
  std::uint32_t sum() const { return _sum; }
  void add(std::string_view text) { _sum = fnv1a(text, _sum) * FNV_PRIME; }

  template <class T, class Kind>
  void operator()(std::string_view name, const T& value, const Kind& kind) {
    add(name);
    add(kind.NAME);
    if constexpr (requires { kind.describe(*this, value); }) kind.describe(*this, value);
  }

 private:
  std::uint32_t _sum = FNV_START;
};

// --- kinds ------------------------------------------------------------------------------------------------

// The byte by which a message is known. It belongs to no member, so the message itself stands in for the value.
struct Always {
  static constexpr std::string_view NAME = "always";
  std::uint8_t byte;

  void write(ByteWriter& out, const auto& /*message*/) const { out.put<std::uint8_t>(byte); }
  bool read(ByteReader& in, const auto& /*message*/) const { return in.take<std::uint8_t>() == byte; }
};

// A whole number as it is. Too large a one loses its high bits.
template <std::unsigned_integral Bytes>
struct Whole {
  static constexpr std::string_view NAME = sizeof(Bytes) == 1 ? "u8" : sizeof(Bytes) == 2 ? "u16" : "u32";

  void write(ByteWriter& out, auto number) const { out.put<Bytes>(static_cast<Bytes>(number)); }
  template <std::integral T>
  bool read(ByteReader& in, T& number) const {
    number = static_cast<T>(in.take<Bytes>());
    return true;
  }
};
inline constexpr Whole<std::uint8_t> U8;
inline constexpr Whole<std::uint16_t> U16;
inline constexpr Whole<std::uint32_t> U32;

// A small number or an enum that must lie within bounds, since it will be an index.
struct Within {
  static constexpr std::string_view NAME = "within";
  int from, to;

  template <class T>
  void write(ByteWriter& out, T value) const {
    out.put<std::uint8_t>(static_cast<std::uint8_t>(value));
  }
  template <class T>
  bool read(ByteReader& in, T& value) const {
    const int byte = in.take<std::uint8_t>();
    value = static_cast<T>(byte);
    return byte >= from && byte <= to;
  }
  template <class T>
  void describe(FieldDigest& digest, T /*value*/) const {
    digest.add(fmt::format("{} {}", from, to));
  }
};
inline constexpr Within FLAG{0, 1};
// An enum that has a table of words.
template <std::size_t N>
constexpr Within one_of(const std::array<std::string_view, N>& /*words*/) {
  return {0, static_cast<int>(N) - 1};
}

// The nearest whole number that Int holds, halves away from zero. What is no number becomes the lowest.
template <std::integral Int>
constexpr Int nearest(double x, Int lowest = std::numeric_limits<Int>::min(),
                      Int highest = std::numeric_limits<Int>::max()) {
  static_assert(sizeof(Int) <= 4);  // a real holds these without loss
  const auto from = static_cast<double>(lowest), to = static_cast<double>(highest);
  const double inside = x > from ? (x < to ? x : to) : from;
  return static_cast<Int>(inside + (inside < 0.0 ? -0.5 : 0.5));
}

// A real number in even steps, `per_unit` of them in 1.
template <std::integral Steps>
struct Scaled {
  static constexpr std::string_view NAME = std::is_signed_v<Steps> ? "scaled" : "scaled from 0";
  double per_unit;

  void write(ByteWriter& out, double value) const {
    using Bytes = std::make_unsigned_t<Steps>;
    out.put<Bytes>(static_cast<Bytes>(nearest<Steps>(value * per_unit)));
  }
  template <std::floating_point T>
  bool read(ByteReader& in, T& value) const {
    value = static_cast<T>(static_cast<Steps>(in.take<std::make_unsigned_t<Steps>>()) / per_unit);
    return true;
  }
  void describe(FieldDigest& digest, const auto& /*value*/) const {
    digest.add(fmt::format("{} {}", sizeof(Steps), per_unit));
  }
};

// Several fields that always go together: Group([](auto& io, auto& item) { io("level", item.level, U8); }).
template <class Fields>
struct Group {
  static constexpr std::string_view NAME = "group";
  Fields fields;

  explicit constexpr Group(Fields list) : fields(list) {}
  void write(ByteWriter& out, const auto& value) const {
    FieldWriter io(out);
    fields(io, value);
  }
  bool read(ByteReader& in, auto& value) const {
    FieldReader io(in);
    fields(io, value);
    return io.failed().empty();
  }
  void describe(FieldDigest& digest, const auto& value) const { fields(digest, value); }
};

// At most 255 values of one kind, after their number. A list with room for fewer takes no more than it has room for.
template <class Kind>
struct ListOf {
  static constexpr std::string_view NAME = "list";
  Kind kind;

  explicit constexpr ListOf(Kind element) : kind(element) {}
  void write(ByteWriter& out, const auto& list) const {
    const std::size_t size = std::min<std::size_t>(list.size(), 255);
    out.put<std::uint8_t>(static_cast<std::uint8_t>(size));
    for (std::size_t i = 0; i < size; ++i) kind.write(out, list[i]);
  }
  template <class List>
  bool read(ByteReader& in, List& list) const {
    list.clear();
    const auto size = in.take<std::uint8_t>();
    if constexpr (requires { List::room(); }) {
      if (size > List::room()) return false;
    }
    for (std::size_t i = 0; i < size; ++i) {
      std::remove_cvref_t<decltype(list[0])> value{};
      if (!kind.read(in, value) || !in.ok()) return false;
      list.push_back(value);
    }
    return true;
  }
  template <class List>
  void describe(FieldDigest& digest, const List& /*list*/) const {
    digest("", std::remove_cvref_t<decltype(std::declval<List>()[0])>{}, kind);
  }
};

}  // namespace engine
