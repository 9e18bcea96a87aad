#include <gtest/gtest.h>

#include "tests/engine/test_platform.h"

namespace engine {
namespace {

TEST(Platform, OpensOnlyPlainAddressesOfSafePages) {
  TestPlatform platform;
  const std::string page = "https://example.com/auth/start?sid=1&r=%20x;$(y)#z";
  EXPECT_TRUE(platform.open_page(page));
  for (const std::string address :
       {"", "http://example.com", "file:///etc/passwd", "-https://example.com", "HTTPS://example.com", "https://a b",
        "https://a\"b", "https://a'b", "https://a`b`", "https://a\nb", "https://a\x7F", "https://\u00A0"}) {
    EXPECT_FALSE(platform.open_page(address)) << address;
  }
  EXPECT_EQ(platform.pages, std::vector{page});
}

}  // namespace
}  // namespace engine
