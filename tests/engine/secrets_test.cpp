#include "engine/secrets.h"

#include <gtest/gtest.h>

#include <set>

namespace engine {
namespace {

TEST(Secrets, NoTwoAreAlike) {
  std::set<std::string> tokens;
  for (int i = 0; i < 1000; ++i) tokens.insert(new_token());
  EXPECT_EQ(tokens.size(), 1000u);
  EXPECT_EQ(tokens.begin()->size(), 32u);
  const std::string code = random_letters("ab", 200);
  EXPECT_GT(std::ranges::count(code, 'a'), 50);
  EXPECT_GT(std::ranges::count(code, 'b'), 50);
  EXPECT_TRUE(is_same_secret("secret", "secret"));
  EXPECT_FALSE(is_same_secret("secret", "secreT") || is_same_secret("secret", "secre"));
}

TEST(Secrets, AKeyedHashIsThePublishedOne) {
  EXPECT_EQ(keyed_hash({0x0706050403020100, 0x0F0E0D0C0B0A0908}, 0x0706050403020100), 0x93F5F5799A932462);
}

}  // namespace
}  // namespace engine
