#include "engine/hash.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

std::string sha1(std::string_view text) {
  Sha1 hash;
  hash.add(text);
  return hash.finish_hex();
}

TEST(Hash, Sha1MatchesThePublishedVectors) {
  EXPECT_EQ(sha1(""), "da39a3ee5e6b4b0d3255bfef95601890afd80709");
  EXPECT_EQ(sha1("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(sha1("abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq"),
            "84983e441c3bd26ebaae4aa1f95129e5e54670f1");
  EXPECT_EQ(sha1(std::string(1000000, 'a')), "34aa973cd4c4daa4f61eeb2bdbad27316534016f");
}

TEST(Hash, PiecesHashAsTheirWhole) {
  const std::string text(200, 'k');
  Sha1 hash;
  for (std::size_t at = 0, length = 0; at < text.size(); at += length++) hash.add(text.substr(at, length));
  EXPECT_EQ(hash.finish_hex(), sha1(text));
}

TEST(Hash, Fnv1aMatchesThePublishedVectors) {
  EXPECT_EQ(fnv1a(""), 0x811C9DC5u);
  EXPECT_EQ(fnv1a("foobar"), 0xBF9CF968u);
}

}  // namespace
}  // namespace engine
