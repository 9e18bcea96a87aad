#include "engine/value.h"

#include <gtest/gtest.h>

#include "engine/maths.h"

namespace engine {
namespace {

TEST(Value, GettersGiveTheDefaultForAnotherKind) {
  const Value text("12");
  EXPECT_EQ(text.integer(7), 7);
  EXPECT_EQ(text.real(7.5), 7.5);
  EXPECT_TRUE(text.boolean(true));
  EXPECT_TRUE(text.list().empty());
  EXPECT_TRUE(text["key"]["deeper"].is_none());
  EXPECT_EQ(Value(12).text("none"), "none");
  EXPECT_EQ(Value(12).text(), "");
}

TEST(Value, NumbersReadAsEachOther) {
  EXPECT_EQ(Value(-2.9).integer(), -2);
  EXPECT_EQ(Value(1e99).integer(), std::numeric_limits<std::int64_t>::max());
  EXPECT_EQ(Value(std::nan("")).integer(7), 7);
  EXPECT_EQ(Value(3).real(), 3.0);
}

TEST(Value, SettingKeepsTheOrderAndReplacesInPlace) {
  Value value;
  value.set("b", 1);
  value.set("a", 2);
  value.set("b", "new");
  EXPECT_EQ(value, Value(Value::Map{{"b", "new"}, {"a", 2}}));
  EXPECT_TRUE(value.has("a"));
  EXPECT_FALSE(value.has("c"));
}

TEST(Json, ReadsEveryKindInTheOrderWritten) {
  const auto value = parse_json(R"( {"z": [1, -2, 2.0, 1e2, true, null], "a": {"": "\u00e9\ud83d\ude00\n"}} )");
  ASSERT_TRUE(value);
  EXPECT_EQ(*value,
            Value(Value::Map{{"z", Value::List{1, -2, 2.0, 100.0, true, Value()}}, {"a", Value::Map{{"", "é😀\n"}}}}));
}

TEST(Json, WritesWhatItReads) {
  for (const std::string text :
       {R"({"z":[1,2.0,0.1,-9223372036854775808],"a":{},"b":[]})", R"("\"\\\n\u0001é")", "null"}) {
    EXPECT_EQ(to_json(parse_json(text).value()), text);
  }
  EXPECT_EQ(to_json(Value::Map{{"a", 1}}, 2), "{\n  \"a\": 1\n}");
}

TEST(Json, WritesWhatJsonLacksAsTheNearestThing) {
  EXPECT_EQ(to_json(Value::List{std::nan(""), INF, -INF}), "[null,null,null]");
  EXPECT_EQ(to_json(Value::Bytes{0, 255}), "[0,255]");
  EXPECT_EQ(to_json("a\xFF"), "\"a\uFFFD\"");
}

TEST(Json, WholeNumbersTooLargeBecomeReals) {
  EXPECT_EQ(parse_json("9223372036854775807").value(), Value(std::numeric_limits<std::int64_t>::max()));
  EXPECT_EQ(parse_json("9223372036854775808").value(), Value(0x1p63));
  EXPECT_EQ(parse_json("100000000000000000000").value(), Value(1e20));
}

TEST(Json, ErrorsTellTheByte) {
  for (const auto& [text, at] : {std::pair{"", 0},
                                 {"[1, x]", 4},
                                 {"[1, 2", 5},
                                 {"{} {", 3},
                                 {"\"a\xFF\"", 2},
                                 {R"({"a": 1, "b": 2, "a": 3})", 23},
                                 {"[1e999]", 5}}) {
    const auto value = parse_json(text);
    ASSERT_FALSE(value) << text;
    EXPECT_EQ(value.error().at, static_cast<std::size_t>(at)) << text << ": " << value.error().what;
  }
}

TEST(Json, NestsNoDeeperThan64) {
  const auto nested = [](std::size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
  EXPECT_TRUE(parse_json(nested(64)));
  EXPECT_TRUE(parse_json("[" + nested(63) + "," + nested(63) + "]"));
  EXPECT_EQ(parse_json(nested(65)).error().at, 64u);
}

TEST(ValueBytes, EveryKindSurvives) {
  const Value value = Value::Map{{"whole", Value::List{0, -1, 64, std::numeric_limits<std::int64_t>::min(),
                                                       std::numeric_limits<std::int64_t>::max()}},
                                 {"real", Value::List{1.0, -0.1, 1e300}},
                                 {"é", Value::List{Value(), true, false, "text", Value::Bytes{0, 255}, Value::Map{}}}};
  EXPECT_EQ(parse_bytes(to_bytes(value)), value);
  EXPECT_EQ(parse_bytes(to_bytes(INF)), Value());
  EXPECT_EQ(to_bytes(-3), (Value::Bytes{3, 5})) << "small numbers are short";
}

TEST(ValueBytes, WhatNobodyWroteIsNothing) {
  const auto is_nothing = [](const Value::Bytes& bytes) { return !parse_bytes(bytes); };
  EXPECT_TRUE(is_nothing({}));
  EXPECT_TRUE(is_nothing({9}));                                          // no kind
  EXPECT_TRUE(is_nothing({0, 0}));                                       // more than a value
  EXPECT_TRUE(is_nothing({5, 2, 'a'}));                                  // a text cut short
  EXPECT_TRUE(is_nothing({5, 1, 0xFF}));                                 // one that is none
  EXPECT_TRUE(is_nothing({4, 0, 0, 0, 0, 0, 0, 0xF0, 0x7F}));            // infinity
  EXPECT_TRUE(is_nothing({7, 255, 255, 255, 255, 255, 255, 255, 127}));  // a list of very many
  EXPECT_TRUE(is_nothing(Value::Bytes(12, 255)));

  Value::Bytes nested;
  for (int depth = 0; depth < 64; ++depth) nested.insert(nested.end(), {7, 1});
  nested.push_back(0);
  EXPECT_FALSE(is_nothing(nested));
  nested.insert(nested.begin(), {7, 1});
  EXPECT_TRUE(is_nothing(nested));
}

}  // namespace
}  // namespace engine
