// Bytes as a reader writes them.
#pragma once

#include "engine/pch.h"

namespace kav {

// "03 0100 ff": blanks are for the eye.
inline std::vector<std::uint8_t> from_hex(std::string_view text) {
  std::vector<std::uint8_t> bytes;
  std::string digits(text);
  std::erase(digits, ' ');
  for (std::size_t i = 0; i + 1 < digits.size(); i += 2) {
    bytes.push_back(static_cast<std::uint8_t>(std::stoi(digits.substr(i, 2), nullptr, 16)));
  }
  return bytes;
}

inline std::string to_hex(std::span<const std::uint8_t> bytes) {
  std::string text;
  for (const std::uint8_t byte : bytes) text += fmt::format("{:02x}", byte);
  return text;
}

// The way in which two byte strings are compared, so that a test shows both.
inline std::string tidy(std::string_view hex) { return to_hex(from_hex(hex)); }

}  // namespace kav
