#include "engine/log.h"

#include <gtest/gtest.h>

#include <thread>

namespace engine {
namespace {

TEST(Log, WritesWholeLinesFromManyThreads) {
  const std::string line(3000, 'x');
  testing::internal::CaptureStdout();
  {
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) {
      threads.emplace_back([&] {
        for (int n = 0; n < 50; ++n) log("{}", line);
      });
    }
  }
  std::string expected;
  for (int i = 0; i < 200; ++i) expected += line + '\n';
  EXPECT_EQ(testing::internal::GetCapturedStdout(), expected);
}

TEST(Log, SinkHearsCleanLinesAndEachKeyOnce) {
  std::vector<std::pair<LogTo, std::string>> heard;
  set_log_sink([&](LogTo to, std::string_view line) { heard.emplace_back(to, line); });
  log("[kav] name {}", "Ann{}\n[kav] forged\x1B[2J\u009B2Jé");
  for (int i = 0; i < 2; ++i) log_error_once("models", "no models, try {}", i);
  log_error_once("sounds", "no sounds");
  set_log_sink({});
  const decltype(heard) expected{{LogTo::OUT, "[kav] name Ann{} [kav] forged [2J  2Jé"},
                                 {LogTo::ERR, "no models, try 0"},
                                 {LogTo::ERR, "no sounds"}};
  EXPECT_EQ(heard, expected);
}

}  // namespace
}  // namespace engine
