#include "engine/user_file.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/log.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

struct UserFile : testing::Test {
  UserFile() {
    fs::create_directory(folder);
    set_log_sink([this](LogTo, std::string_view line) { log += line; });
  }
  ~UserFile() override {
    set_log_sink({});
    fs::remove_all(folder);
  }
  static std::string content(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

  const fs::path folder = fs::temp_directory_path() / fmt::format("kav_user_file_{}", getpid());
  const fs::path path = folder / "settings";
  std::string log;
};

TEST_F(UserFile, TakesThePlaceOfTheOldOne) {
  fs::create_symlink("settings", folder / "link");
  EXPECT_TRUE(write_user_file(path, "a long text"));
  EXPECT_TRUE(write_user_file(folder / "link", std::string_view("new\0", 4)));
  EXPECT_EQ(content(path), std::string_view("new\0", 4));
  EXPECT_TRUE(fs::is_symlink(folder / "link"));
  EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 2) << "nothing else is left behind";
}

TEST_F(UserFile, TheOldOneStaysWhenTheDiskIsFull) {
  ASSERT_TRUE(write_user_file(path, "old"));
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  const rlimit tight{.rlim_cur = 100, .rlim_max = before.rlim_max};
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &tight);
  const bool written = write_user_file(path, std::string(200, 'x'));
  setrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, handler);

  EXPECT_FALSE(written);
  EXPECT_NE(log.find("settings could not be saved: File too large"), log.npos) << log;
  EXPECT_EQ(content(path), "old");
  EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1) << "nothing else is left behind";
}

TEST_F(UserFile, ManyMayWriteItAtOnce) {
  std::vector<std::jthread> programs;
  std::atomic<int> written = 0;
  for (const char letter : {'a', 'b', 'c', 'd'}) {
    programs.emplace_back([&, letter] {
      for (int turn = 0; turn < 10; ++turn) written += write_user_file(path, std::string(5000, letter));
    });
  }
  programs.clear();
  EXPECT_EQ(written, 40) << log;
  const std::string last = content(path);
  EXPECT_EQ(last, std::string(5000, last[0]));
}

TEST_F(UserFile, ASecretIsItsOwnersAlone) {
  ASSERT_TRUE(write_user_file(path, "known"));
  ASSERT_TRUE(write_user_file(path, "secret", Readers::OWNER));
  EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(UserFile, DevicesStayWhatTheyAre) {
  EXPECT_TRUE(write_user_file("/dev/null", "x"));
  EXPECT_FALSE(write_user_file("/dev/full", "x"));
  EXPECT_TRUE(fs::is_character_file("/dev/null"));
  EXPECT_TRUE(fs::is_character_file("/dev/full"));
}

}  // namespace
}  // namespace engine
