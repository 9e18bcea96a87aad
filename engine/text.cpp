#include "engine/text.h"

#include <fmt/format.h>
#include <unicode/locid.h>
#include <unicode/normalizer2.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>

#include "engine/maths.h"

namespace engine {
namespace {

constexpr std::string_view BLANKS = " \t\n\v\f\r";
constexpr char32_t REPLACEMENT = 0xFFFD;

std::string_view without_leading_blanks(std::string_view text) {
  return text.substr(std::min(text.find_first_not_of(BLANKS), text.size()));
}

// Takes a number off the start of the text. One that its type can't hold, or that isn't finite, is none.
template <class Number>
std::optional<Number> take_number(std::string_view& text) {
  const bool plus = text.starts_with('+') && !text.starts_with("+-");
  const char* const end = text.data() + text.size();
  Number number = 0;
  const auto [rest, error] = std::from_chars(text.data() + plus, end, number);
  if (error != std::errc() || !std::isfinite(static_cast<double>(number))) return std::nullopt;
  text = {rest, end};
  return number;
}

template <class Number>
std::optional<Number> whole_text(std::string_view text) {
  const auto number = take_number<Number>(text);
  return text.empty() ? number : std::nullopt;
}

bool is_character(char32_t c) { return c < 0xD800 || (c > 0xDFFF && c <= 0x10FFFF); }

// Takes one character off the start of a text that isn't empty.
char32_t take_character(std::string_view& text) {
  constexpr std::array<char32_t, 5> SMALLEST{0, 0, 0x80, 0x800, 0x10000};  // by length; less is written shorter
  const auto first = static_cast<std::uint8_t>(text[0]);
  const auto length = static_cast<std::size_t>(std::countl_one(first));  // 0 for ASCII, 1 inside a character
  if (length == 0) {
    text.remove_prefix(1);
    return first;
  }
  char32_t character = first & (0x7F >> length);
  bool whole = length >= 2 && length <= 4 && length <= text.size();
  for (std::size_t i = 1; whole && i < length; ++i) {
    const auto byte = static_cast<std::uint8_t>(text[i]);
    whole = (byte & 0xC0) == 0x80;
    character = character << 6 | (byte & 0x3F);
  }
  whole = whole && character >= SMALLEST[length] && is_character(character);
  text.remove_prefix(whole ? length : 1);
  return whole ? character : REPLACEMENT;
}

void append_character(std::string& text, char32_t c) {
  const auto append = [&](char32_t byte) { text += static_cast<char>(byte); };
  const auto append_rest = [&](int shift) { append(0x80 | (c >> shift & 0x3F)); };
  if (c < 0x80) {
    append(c);
  } else if (c < 0x800) {
    append(0xC0 | c >> 6);
    append_rest(0);
  } else if (c < 0x10000) {
    append(0xE0 | c >> 12);
    append_rest(6);
    append_rest(0);
  } else {
    append(0xF0 | c >> 18);
    append_rest(12);
    append_rest(6);
    append_rest(0);
  }
}

}  // namespace

std::string fixed(double number, int places) {
  double scale = 1.0;
  for (int i = 0; i < places; ++i) scale *= 10.0;
  // fmt rounds halves to even. From 1e15 on there is nothing left to round, and scaling could overflow.
  if (std::abs(number) < 1e15) number = round_half_away(number * scale) / scale;
  return fmt::format("{:.{}f}", number + 0.0, places);  // −0 + 0 is 0
}

std::int64_t forgiving_whole(std::string_view text) {
  text = without_leading_blanks(text);
  return take_number<std::int64_t>(text).value_or(0);
}

double forgiving_real(std::string_view text) {
  text = without_leading_blanks(text);
  return take_number<double>(text).value_or(0.0);
}

std::optional<std::int64_t> strict_whole(std::string_view text) { return whole_text<std::int64_t>(text); }
std::optional<double> strict_real(std::string_view text) { return whole_text<double>(text); }

std::optional<std::uint32_t> color_code(std::string_view text) {
  if (text.starts_with('#')) text.remove_prefix(1);
  std::uint32_t code = 0;
  const auto read = std::from_chars(text.data(), text.data() + text.size(), code, 16);
  const bool all = read.ec == std::errc() && read.ptr == text.data() + text.size();
  return all && text.size() == 6 ? std::optional(code) : std::nullopt;
}

std::vector<std::string_view> split(std::string_view text, char separator) {
  std::vector<std::string_view> pieces;
  for (auto at = text.find(separator); at != text.npos; at = text.find(separator)) {
    pieces.push_back(text.substr(0, at));
    text.remove_prefix(at + 1);
  }
  pieces.push_back(text);
  return pieces;
}

std::string_view trimmed(std::string_view text) {
  text = without_leading_blanks(text);
  return text.substr(0, text.find_last_not_of(BLANKS) + 1);
}

std::string lowered(std::string_view text) {
  std::string lower(text);
  for (char& c : lower) {
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  }
  return lower;
}

static std::string to_utf8(const icu::UnicodeString& text) {
  std::string bytes;
  return text.toUTF8String(bytes);
}

std::string raised(std::string_view text) {
  static const icu::Locale greek("el");  // whose capitals bear no accents; all others are as in English
  return to_utf8(icu::UnicodeString::fromUTF8(text).toUpper(greek));
}
char32_t raised(char32_t letter) { return static_cast<char32_t>(u_toupper(static_cast<UChar32>(letter))); }

std::string composed(std::string_view text) {
  UErrorCode fault = U_ZERO_ERROR;
  static const icu::UnicodeSet other_width(u"[[:dt=Wide:][:dt=Narrow:]]", fault);
  static const icu::FilteredNormalizer2 widths(*icu::Normalizer2::getNFKCInstance(fault), other_width);
  icu::UnicodeString usual;
  widths.normalize(icu::UnicodeString::fromUTF8(text), usual, fault);
  return to_utf8(icu::Normalizer2::getNFCInstance(fault)->normalize(usual, fault));
}

std::string folded(std::string_view text) { return composed(to_utf8(icu::UnicodeString::fromUTF8(text).foldCase())); }

std::string legible(std::string_view text) {
  constexpr int MOST_MARKS = 5;  // of a letter; Burmese ones have so many
  constexpr char32_t BRAILLE_BLANK = 0x2800;
  constexpr char32_t WHOLE_SENTENCE = 0xFDFD;               // one sign, as long as eight others
  constexpr std::u32string_view JOINERS = U"\u200C\u200D";  // can't be seen, but belong between letters
  std::u32string kept(1, U' ');
  int marks = 0;
  for (const char32_t c : decode_utf8(text)) {
    const auto character = static_cast<UChar32>(c);
    const std::uint32_t kind = U_GET_GC_MASK(character);
    const bool joins = JOINERS.find(c) != JOINERS.npos;
    const bool hidden = joins ? kept.back() == U' ' || JOINERS.find(kept.back()) != JOINERS.npos
                              : u_hasBinaryProperty(character, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
    if (hidden || c == REPLACEMENT || c == WHOLE_SENTENCE || (kind & (U_GC_CC_MASK | U_GC_ZL_MASK | U_GC_ZP_MASK))) {
      continue;
    }
    marks = kind & U_GC_M_MASK ? marks + 1 : joins ? marks : 0;
    if (marks <= MOST_MARKS) kept += kind & U_GC_ZS_MASK || c == BRAILLE_BLANK ? U' ' : c;
  }
  return encode_utf8(std::u32string_view(kept).substr(1));
}

std::string taken_apart(std::string_view text) {
  UErrorCode fault = U_ZERO_ERROR;
  return to_utf8(icu::Normalizer2::getNFDInstance(fault)->normalize(icu::UnicodeString::fromUTF8(text), fault));
}

std::u32string decode_utf8(std::string_view text) {
  std::u32string characters;
  characters.reserve(text.size());
  while (!text.empty()) characters += take_character(text);
  return characters;
}

std::string encode_utf8(std::u32string_view characters) {
  std::string text;
  text.reserve(characters.size());
  for (const char32_t c : characters) append_character(text, is_character(c) ? c : REPLACEMENT);
  return text;
}

std::size_t characters(std::string_view text) {
  std::size_t count = 0;
  for (; !text.empty(); ++count) take_character(text);
  return count;
}

std::string to_hex(std::string_view bytes) {
  std::string text;
  for (const char c : bytes) text += fmt::format("{:02x}", static_cast<std::uint8_t>(c));
  return text;
}

constexpr std::string_view BASE64URL = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";

std::string to_base64url(std::string_view bytes) {
  std::string text;
  std::uint32_t waiting = 0;  // bits that have no letter yet, the last ones lowest
  int count = 0;
  for (const char c : bytes) {
    waiting = waiting << 8 | static_cast<std::uint8_t>(c);
    for (count += 8; count >= 6; count -= 6) text += BASE64URL[waiting >> (count - 6) & 63];
  }
  if (count > 0) text += BASE64URL[waiting << (6 - count) & 63];
  return text;
}

std::optional<std::string> from_base64url(std::string_view text) {
  if (text.empty() || text.size() % 4 == 1) return std::nullopt;
  std::string bytes;
  std::uint32_t waiting = 0;
  int count = 0;
  for (const char c : text) {
    const std::size_t six = BASE64URL.find(c);
    if (six == BASE64URL.npos) return std::nullopt;
    waiting = waiting << 6 | static_cast<std::uint32_t>(six);
    if ((count += 6) < 8) continue;
    count -= 8;
    bytes += static_cast<char>(waiting >> count);
  }
  return bytes;
}

}  // namespace engine
