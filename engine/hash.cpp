#include "engine/hash.h"

#include <fmt/format.h>

#include <bit>

namespace engine {
namespace {

// The function and constant of each twenty rounds.
std::uint32_t round_mix(std::size_t round, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
  if (round < 20) return ((b & c) | (~b & d)) + 0x5A827999;
  if (round < 40) return (b ^ c ^ d) + 0x6ED9EBA1;
  if (round < 60) return ((b & c) | (b & d) | (c & d)) + 0x8F1BBCDC;
  return (b ^ c ^ d) + 0xCA62C1D6;
}

}  // namespace

void Sha1::add(std::span<const std::uint8_t> piece) {
  for (const std::uint8_t byte : piece) add(byte);
}

void Sha1::add(std::string_view piece) {
  for (const char c : piece) add(static_cast<std::uint8_t>(c));
}

void Sha1::add(std::uint8_t byte) {
  _pending[_length++ % _pending.size()] = byte;
  if (_length % _pending.size() == 0) mix();
}

void Sha1::mix() {
  std::array<std::uint32_t, 80> words;
  for (std::size_t i = 0; i < 16; ++i) {
    const std::uint8_t* bytes = &_pending[4 * i];
    words[i] = std::uint32_t{bytes[0]} << 24 | std::uint32_t{bytes[1]} << 16 | std::uint32_t{bytes[2]} << 8 | bytes[3];
  }
  for (std::size_t i = 16; i < words.size(); ++i) {
    words[i] = std::rotl(words[i - 3] ^ words[i - 8] ^ words[i - 14] ^ words[i - 16], 1);
  }

  std::array<std::uint32_t, 5> h = _h;
  for (std::size_t i = 0; i < words.size(); ++i) {
    const auto [a, b, c, d, e] = h;
    h = {std::rotl(a, 5) + round_mix(i, b, c, d) + e + words[i], a, std::rotl(b, 30), c, d};
  }
  for (std::size_t i = 0; i < h.size(); ++i) _h[i] += h[i];
}

std::array<std::uint8_t, 20> Sha1::finish() {
  const std::uint64_t bits = _length * 8;
  add(std::uint8_t{0x80});
  while (_length % _pending.size() != _pending.size() - sizeof bits) add(std::uint8_t{0});
  for (int shift = 56; shift >= 0; shift -= 8) add(static_cast<std::uint8_t>(bits >> shift));

  std::array<std::uint8_t, 20> digest;
  for (std::size_t i = 0; i < digest.size(); ++i) {
    digest[i] = static_cast<std::uint8_t>(_h[i / 4] >> (24 - 8 * (i % 4)));
  }
  return digest;
}

std::string Sha1::finish_hex() { return fmt::format("{:02x}", fmt::join(finish(), "")); }

}  // namespace engine
