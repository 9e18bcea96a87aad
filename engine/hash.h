// Digests. SHA-256 and its keyed form prove that nobody changed a text; SHA-1 and 32-bit FNV-1a only name things.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

// The digest's bytes. As text they are to_hex() of engine/text.h.
std::string sha1(std::string_view bytes);
std::string sha256(std::string_view bytes);
std::string hmac_sha256(std::string_view key, std::string_view bytes);

inline constexpr std::uint32_t FNV_START = 0x811C9DC5;
inline constexpr std::uint32_t FNV_PRIME = 0x01000193;

constexpr std::uint32_t fnv1a(std::string_view text, std::uint32_t from = FNV_START) {
  for (const char c : text) from = (from ^ static_cast<std::uint8_t>(c)) * FNV_PRIME;
  return from;
}

}  // namespace engine
