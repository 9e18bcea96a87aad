#include "engine/device/gl_cache.h"

#include <gtest/gtest.h>

namespace engine::gl {
namespace {

TEST(GlCache, FreesWhatWasNotDrawnForAWhileAndNothingInAPause) {
  Cache<int> cache;
  const auto draw = [&](double seconds, int kept) {
    for (double t = 0.0; t < seconds; t += 1.0 / 60.0) {
      cache.next_frame(1.0 / 60.0);
      cache.at(static_cast<std::uint32_t>(kept));
    }
  };
  EXPECT_TRUE(cache.at(1).second);
  cache.next_frame(3600.0);
  draw(10.0, 2);
  EXPECT_FALSE(cache.at(1).second);
  draw(20.0, 2);
  EXPECT_TRUE(cache.at(1).second);
  EXPECT_FALSE(cache.at(2).second);
}

}  // namespace
}  // namespace engine::gl
