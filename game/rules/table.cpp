#include "game/rules/table.h"

#include <bit>

namespace kav {

Encoded::Encoded(bool flag) { number('b', flag); }
Encoded::Encoded(int whole) { number('i', static_cast<std::uint64_t>(whole)); }
Encoded::Encoded(std::uint64_t whole) { number('i', whole); }
Encoded::Encoded(double real) { number('r', std::bit_cast<std::uint64_t>(real)); }

Encoded::Encoded(engine::Color color) {
  for (const float channel : {color.r, color.g, color.b, color.a}) number('c', std::bit_cast<std::uint32_t>(channel));
}

Encoded::Encoded(std::string_view text) {
  number('t', text.size());
  _bytes += text;
}

Encoded::Encoded(const std::vector<Encoded>& items) {
  _bytes = "[";
  for (const Encoded& item : items) _bytes += item._bytes;
  _bytes += "]";
}

Encoded::Encoded(const std::vector<Entry>& entries) {
  _bytes = "{";
  for (const auto& [key, value] : entries) _bytes += key._bytes + value._bytes;
  _bytes += "}";
}

// Lowest byte first, whatever the processor.
void Encoded::number(char type, std::uint64_t bits) {
  _bytes += type;
  for (int shift = 0; shift < 64; shift += 8) _bytes += static_cast<char>(bits >> shift & 255);
}

}  // namespace kav
