// SHA-1 over a stream of pieces, and 32-bit FNV-1a. Both name things; neither keeps a secret.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace engine {

class Sha1 {
 public:
  void add(std::span<const std::uint8_t> piece);
  void add(std::string_view piece);

  std::array<std::uint8_t, 20> finish();  // once
  std::string finish_hex();               // once, lower case

 private:
  void add(std::uint8_t byte);
  void mix();  // takes in the 64 pending bytes

  std::array<std::uint32_t, 5> _h{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
  std::array<std::uint8_t, 64> _pending{};
  std::uint64_t _length = 0;
};

inline constexpr std::uint32_t FNV_START = 0x811C9DC5;
inline constexpr std::uint32_t FNV_PRIME = 0x01000193;

constexpr std::uint32_t fnv1a(std::string_view text, std::uint32_t from = FNV_START) {
  for (const char c : text) from = (from ^ static_cast<std::uint8_t>(c)) * FNV_PRIME;
  return from;
}

}  // namespace engine
