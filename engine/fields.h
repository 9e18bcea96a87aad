// Messages as lists of fields.
//
// A message is a struct and one function that names its fields in the order of their bytes:
//
//   void fields(auto& io, Either<Hit> auto& hit) {
//     io("target", hit.target, SHIP);
//     io("damage", hit.damage, TENTHS);
//   }
//
// Writing, reading, checking, the name of the field that failed and the text by which two programs find out whether
// they mean the same come from that one list. The third argument is the field's kind: how a value becomes bytes, and
// which bytes are none. A kind has write() and read(), and describe() if these don't show all that it means.
//
// A list that lacks a member doesn't compile. What is meant to stay is named, too: io.leave_out(result.dropped).
#pragma once

#include <fmt/format.h>

#include <array>
#include <bit>
#include <limits>
#include <memory>
#include <numeric>
#include <string_view>
#include <type_traits>

#include "engine/bytes.h"
#include "engine/hash.h"
#include "engine/text.h"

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
  void leave_out(const auto&... /*members*/) {}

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
  void leave_out(const auto&... /*members*/) {}

 private:
  ByteReader& _in;
  std::string_view _failed;
};

// --- whether a list is complete, as the compiler finds out ------------------------------------------------

struct Always;

class FieldCounter {
 public:
  constexpr void operator()(std::string_view /*name*/, const auto& /*member*/, const auto&... /*kind*/) { ++_listed; }
  constexpr void operator()(std::string_view /*name*/, const auto& /*message*/, const Always& /*byte*/) {}
  constexpr void operator()(const auto& /*part*/) { ++_listed; }
  constexpr void leave_out(const auto&... members) { _listed += sizeof...(members); }
  constexpr std::size_t listed() const { return _listed; }

 private:
  std::size_t _listed = 0;
};

struct AnyMember {
  template <class T>
  operator T() const;
};
// As many as can be initialised.
template <class Struct, class... Counted>
consteval std::size_t all_members() {
  if constexpr (requires { Struct{Counted{}..., AnyMember{}}; }) {
    return all_members<Struct, Counted..., AnyMember>();
  } else {
    return sizeof...(Counted);
  }
}
// By `list(io, struct)`.
template <class Struct>
consteval bool names_all_members(const auto& list) {
  FieldCounter io;
  std::allocator<Struct> room;
  Struct* const blank = room.allocate(1);  // never made: the list only says where its members are
  list(io, *blank);
  room.deallocate(blank, 1);
  return io.listed() == all_members<Struct>() || !std::is_aggregate_v<Struct>;  // whose members nobody can count
}
template <class Struct>
inline constexpr bool IS_LISTED = names_all_members<Struct>([](auto& io, auto& its) { fields(io, its); });

// The whole format as a text. It changes when a field comes, goes or moves, and when its bytes mean something else.
class FieldForm {
 public:
  const std::string& text() const { return _text; }
  void add(std::string_view line) { _text.append(line) += '\n'; }
  void add(std::string_view example, std::span<const std::uint8_t> bytes) {
    add(fmt::format("{} {}", example, to_hex({reinterpret_cast<const char*>(bytes.data()), bytes.size()})));
  }
  template <class Struct>
  void add_fields(const Struct& any) {
    static_assert(IS_LISTED<Struct>, "fields() lacks a member");
    fields(*this, any);
  }

  template <class T, class Kind>
  void operator()(std::string_view name, const T& /*member*/, const Kind& kind) {
    add(fmt::format("{} {:08x}", name, meaning<T>(kind)));
    if constexpr (requires { kind.template describe<T>(*this); }) kind.template describe<T>(*this);
  }
  void leave_out(const auto&... /*members*/) {}

 private:
  // Of all first bytes, with others behind them: whether they are such a field, what it is then, and where it ends.
  template <class T>
  static std::uint32_t meaning(const auto& kind) {
    std::uint32_t sum = FNV_START;
    for (int first = 0; first < 256; ++first) {
      std::array<std::uint8_t, 32> bytes;
      std::iota(bytes.begin(), bytes.end(), static_cast<std::uint8_t>(first));
      ByteReader in(bytes);
      T value{};
      add_to(sum, kind.read(in, value));
      add_to(sum, value);
      add_to(sum, in.take<std::uint8_t>());
    }
    return sum;
  }
  template <class T>
  static void add_to(std::uint32_t& sum, const T& value) {
    if constexpr (std::is_arithmetic_v<T> || std::has_unique_object_representations_v<T>) {
      const auto bytes = std::bit_cast<std::array<char, sizeof(T)>>(value);
      sum = fnv1a({bytes.data(), bytes.size()}, sum);
    } else if constexpr (requires { value.has_value(); }) {
      if (value) add_to(sum, *value);
    } else if constexpr (requires { value.begin(); }) {
      for (const auto& one : value) add_to(sum, one);
    }
  }

  std::string _text;
};

// --- kinds ------------------------------------------------------------------------------------------------

// The byte by which a message is known. It belongs to no member, so the message itself stands in for the value.
struct Always {
  std::uint8_t byte;

  void write(ByteWriter& out, const auto& /*message*/) const { out.put<std::uint8_t>(byte); }
  bool read(ByteReader& in, const auto& /*message*/) const { return in.take<std::uint8_t>() == byte; }
};

// A whole number as it is. Too large a one loses its high bits.
template <std::unsigned_integral Bytes>
struct Whole {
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
};
inline constexpr Within FLAG{0, 1};
// An enum that has a table of words.
struct OneOf : Within {
  std::span<const std::string_view> words;

  template <class T>
  void describe(FieldForm& form) const {
    for (const std::string_view word : words) form.add(word);
  }
};
template <std::size_t N>
constexpr OneOf one_of(const std::array<std::string_view, N>& words) {
  return {{0, static_cast<int>(N) - 1}, words};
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
};

// Several fields that always go together: Group([](auto& io, auto& item) { io("level", item.level, U8); }).
template <class Fields>
struct Group {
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
  template <class Struct>
  void describe(FieldForm& form) const {
    static_assert(names_all_members<Struct>(Fields()), "a group lacks a member");
    const Struct any{};
    fields(form, any);
  }
};

// At most 255 values of one kind, after their number. A list with room for fewer takes no more than it has room for.
template <class Kind>
struct ListOf {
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
  void describe(FieldForm& form) const {
    form("list", std::remove_cvref_t<decltype(std::declval<List>()[0])>{}, kind);
  }
};

}  // namespace engine
