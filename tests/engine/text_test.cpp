#include "engine/text.h"

#include <gtest/gtest.h>

#include <limits>

namespace engine {
namespace {

TEST(Text, RoundsHalvesAwayFromZeroAndShowsNoNegativeZero) {
  for (const auto& [number, places, text] : {std::tuple{0.5, 0, "1"},
                                             {-2.5, 0, "-3"},
                                             {0.125, 2, "0.13"},
                                             {3.0, 3, "3.000"},
                                             {-0.04, 1, "0.0"},
                                             {-0.0, 0, "0"},
                                             {1e22, 1, "10000000000000000000000.0"}}) {
    EXPECT_EQ(fixed(number, places), text);
  }
  EXPECT_EQ(fixed(std::numeric_limits<double>::max(), 3).size(), 309u + 4u);
}

TEST(Text, ReadsNumbersForgivinglyOrStrictly) {
  struct Case {
    std::string_view text;
    std::int64_t whole;
    double real;
    std::optional<std::int64_t> strict_whole;
    std::optional<double> strict_real;
  };
  const auto none = std::nullopt;
  for (const Case& c : std::initializer_list<Case>{{"12", 12, 12.0, 12, 12.0},
                                                   {"+12", 12, 12.0, 12, 12.0},
                                                   {"-1.5e1", -1, -15.0, none, -15.0},
                                                   {" \t12 m", 12, 12.0, none, none},
                                                   {"+-3", 0, 0.0, none, none},
                                                   {"", 0, 0.0, none, none},
                                                   {"+", 0, 0.0, none, none},
                                                   {"island", 0, 0.0, none, none},
                                                   {"inf", 0, 0.0, none, none},
                                                   {"nan", 0, 0.0, none, none},
                                                   {"1e999", 1, 0.0, none, none},
                                                   {"9223372036854775808", 0, 0x1p63, none, 0x1p63}}) {
    EXPECT_EQ(forgiving_whole(c.text), c.whole) << c.text;
    EXPECT_EQ(forgiving_real(c.text), c.real) << c.text;
    EXPECT_EQ(strict_whole(c.text), c.strict_whole) << c.text;
    EXPECT_EQ(strict_real(c.text), c.strict_real) << c.text;
  }
}

TEST(Text, ReadsColours) {
  EXPECT_EQ(color_code("#13222e"), 0x13222eu);
  EXPECT_EQ(color_code("FFb066"), 0xffb066u);
  for (const std::string_view text : {"", "#", "#fff", "#13222", "#13222e0", "-13222", "0x1322", "##1322", "13222g"}) {
    EXPECT_FALSE(color_code(text)) << text;
  }
}

TEST(Text, SplitsAndTrims) {
  using Pieces = std::vector<std::string_view>;
  EXPECT_EQ(split("a,,b,", ','), (Pieces{"a", "", "b", ""}));
  EXPECT_EQ(split("", ','), Pieces{""});
  EXPECT_EQ(trimmed(" \r\n a b\t"), "a b");
  EXPECT_EQ(trimmed("  "), "");
  EXPECT_EQ(lowered("HÄFEN Z[@"), "hÄfen z[@");
}

TEST(Text, LettersOfAllAlphabetsHaveTheirCapitals) {
  for (const auto& [text, capitals] : {std::pair{"Müller, Größe ž", "MÜLLER, GRÖSSE Ž"},
                                       {"Νίκος", "ΝΙΚΟΣ"},  // without its accent
                                       {"İlker Işık", "İLKER IŞIK"},
                                       {"გიორგი 김 שירה", "ᲒᲘᲝᲠᲒᲘ 김 שירה"}}) {
    EXPECT_EQ(raised(text), capitals);
  }
}

TEST(Text, IsTheSameWhateverKeyboardWroteIt) {
  for (const auto& [text, usual, apart, small] :
       {std::tuple{"Nguye\u0302\u0303n", "Nguyễn", "Nguye\u0302\u0303n", "nguyễn"},
        {"ＡＮＮＥ\u3000２", "ANNE 2", "ＡＮＮＥ\u3000２", "anne 2"},
        {"ｶﾞ", "ガ", "ｶﾞ", "ガ"},
        {"\u1100\u1175\u11B7", "김", "\u1100\u1175\u11B7", "김"},
        {"김ㅋ🏴‍☠️", "김ㅋ🏴‍☠️", "\u1100\u1175\u11B7ㅋ🏴‍☠️", "김ㅋ🏴‍☠️"}}) {
    EXPECT_EQ(composed(text), usual);
    EXPECT_EQ(taken_apart(text), apart);
    EXPECT_EQ(folded(text), small);
  }
}

TEST(Text, WhatStrangersWriteCanBeReadAndCoversNothingElse) {
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"Nguyễn Thảo 李 🏴 {}%s", "Nguyễn Thảo 李 🏴 {}%s"},
      {"می\u200Cخواهم", "می\u200Cخواهم"},
      {"a\n\t\x7F\u0085\u2028b\xFF", "ab"},
      {"\u202Eniatpac\u2069", "niatpac"},
      {"a\u00A0\u2003b", "a  b"},
      {"\u200B\u3164\u2800\u200D\u200D", " "},
      {"\u0F40\u0FB9\u0FB9\u0FB9\u0FB9\u0FB9\u0FB9\u200D\u0FB9o", "\u0F40\u0FB9\u0FB9\u0FB9\u0FB9\u0FB9o"},
      {"\uFDFD\uFDFD!", "!"},
  };
  for (const auto& [written, read] : cases) EXPECT_EQ(legible(written), read);
}

TEST(Text, BytesHaveLettersForThem) {
  EXPECT_EQ(to_hex("\x01\xFE"), "01fe");
  for (const auto& [bytes, letters] :
       {std::pair{"f", "Zg"}, {"fo", "Zm8"}, {"foo", "Zm9v"}, {"foobar", "Zm9vYmFy"}, {"\xFB\xFF", "-_8"}}) {
    EXPECT_EQ(to_base64url(bytes), letters);
    EXPECT_EQ(from_base64url(letters), bytes);
  }
  for (const std::string_view none : {"", "Zm9vY", "Zg==", "Zm+v", "Zm 9"}) EXPECT_FALSE(from_base64url(none)) << none;
}

TEST(Text, Utf8GoesBothWays) {
  const std::u32string all = U"a\u0080\u07FF\u0800\uD7FF\uE000\uFFFF\U00010000\U0010FFFF";
  const std::string text = encode_utf8(all);
  EXPECT_EQ(text, "a\u0080\u07FF\u0800\uD7FF\uE000\uFFFF\U00010000\U0010FFFF");
  EXPECT_EQ(decode_utf8(text), all);
  EXPECT_EQ(characters(text), all.size());
  EXPECT_EQ(encode_utf8(std::u32string{0xD800, 0x110000}), "\uFFFD\uFFFD");
}

TEST(Text, BrokenUtf8ReadsAsOneReplacementPerByte) {
  for (const auto& [broken, bytes] : {std::pair{"\x80", 1},     // no start
                                      {"\xC3", 1},              // cut off at the end
                                      {"\xF0\x9F\x98", 3},      // the same, longer
                                      {"\xC0\xAF", 2},          // "/" written too long
                                      {"\xE0\x80\xAF", 3},      // and longer
                                      {"\xED\xA0\x80", 3},      // half a surrogate pair
                                      {"\xF4\x90\x80\x80", 4},  // past the last character
                                      {"\xFF", 1}}) {
    const std::u32string replaced(static_cast<std::size_t>(bytes), U'\uFFFD');
    EXPECT_EQ(decode_utf8(broken), replaced);
    EXPECT_EQ(decode_utf8(std::string(broken) + "é!"), replaced + U"é!");
  }
}

}  // namespace
}  // namespace engine
