// Text in and out: numbers, UTF-8, small helpers. Independent of the locale.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A real with 0 to 3 places, half away from zero, never "-0".
std::string fixed(double number, int places);

// A number at the start of a text, after blanks; 0 when there is none. "12 m" is 12. Here and below, a number
// too large for its type is none, and so are "inf" and "nan".
std::int64_t forgiving_whole(std::string_view text);
double forgiving_real(std::string_view text);
// The whole text as a number, or nothing.
std::optional<std::int64_t> strict_whole(std::string_view text);
std::optional<double> strict_real(std::string_view text);
std::optional<std::uint32_t> color_code(std::string_view text);  // "#ff8800", for rgb(); the # needn't be there

std::vector<std::string_view> split(std::string_view text, char separator);  // keeps empty pieces
std::string_view trimmed(std::string_view text);                             // without blanks at both ends
std::string lowered(std::string_view text);                                  // ASCII only
std::string raised(std::string_view text);                                   // in capitals, those of every script
char32_t raised(char32_t letter);

// Keyboards write the same in several ways.
std::string composed(std::string_view text);     // as most do: a letter and its marks in one, at the usual width
std::string taken_apart(std::string_view text);  // each mark is a character of its own
std::string folded(std::string_view text);       // composed, and without capitals

// What a stranger wrote, so that it can be read and covers nothing else: on one line, with usual blanks, no marks piled
// up on a letter, and nothing that can't be seen.
std::string legible(std::string_view text);

// UTF-8. A broken sequence reads as U+FFFD, one for each byte that can't belong to a character.
std::u32string decode_utf8(std::string_view text);
std::string encode_utf8(std::u32string_view characters);
std::size_t characters(std::string_view text);

// Bytes as text: hexadecimal digits, lower case; or base64 in its form for addresses, without padding.
std::string to_hex(std::string_view bytes);
std::string to_base64url(std::string_view bytes);
std::optional<std::string> from_base64url(std::string_view text);  // of nothing but whole bytes, and at least one

}  // namespace engine
