#include "engine/key_file.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <limits>
#include <thread>

#include "engine/log.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

struct KeyFiles : testing::Test {
  KeyFiles() {
    fs::create_directory(folder);
    fs::permissions(folder, fs::perms::all);
    set_log_sink([this](LogTo, std::string_view line) { log += line; });
  }
  ~KeyFiles() override {
    set_log_sink({});
    fs::remove_all(folder);
  }
  void write(std::string_view text) { std::ofstream(path) << text; }
  bool change(int value) {
    return KeyFile::change(path, [=](KeyFile& file) { file.set("a", "key", value); });
  }

  const fs::path folder = fs::temp_directory_path() / fmt::format("kav_key_file_{}", getpid());
  const std::string path = folder / "file.cfg";
  std::string log;
};

TEST_F(KeyFiles, WhatCannotBeReadStays) {
  write("[a]\nkey=1\n");
  fs::permissions(path, fs::perms::none);
  const uid_t user = geteuid();
  if (user == 0) ASSERT_EQ(seteuid(65534), 0);  // who may read everything
  const auto loaded = KeyFile::load(path);
  const bool changed = change(2);
  if (user == 0) ASSERT_EQ(seteuid(0), 0);
  fs::permissions(path, fs::perms::owner_all);

  EXPECT_EQ(loaded.text(), "");
  EXPECT_NE(log.find("file.cfg can't be read: Permission denied"), log.npos) << log;
  EXPECT_FALSE(changed);
  EXPECT_EQ(KeyFile::load(path).get("a", "key"), 1);

  fs::remove(path);
  fs::create_directory(path);
  EXPECT_EQ(KeyFile::load(path).text(), "");
  EXPECT_FALSE(change(2));
}

TEST_F(KeyFiles, WhatIsNoSuchFileIsSetAsideAndNeverReplaced) {
  for (const char* text : {"first", "second"}) {
    write(text);
    EXPECT_TRUE(change(2));
    EXPECT_EQ(KeyFile::load(path).get("a", "key"), 2);
  }
  EXPECT_EQ(*read_user_file(path + ".broken"), "first");
  EXPECT_EQ(*read_user_file(path + ".broken2"), "second");
  EXPECT_NE(log.find("lies as " + path + ".broken2 now"), log.npos) << log;
}

TEST_F(KeyFiles, RefuseOnlyWhatWouldNotReadBack) {
  KeyFile file;
  file.set("a b", "plain key", "1=2\n;[]\"");
  file.set("a b", "real", 1.0);
  file.set("a b", "list", Value::List{1, "two"});
  const std::string kept = file.text();
  for (const std::string key : {"a=b", ";a", " a", "a\nb"}) file.set("a b", key, 1);
  file.set("a b", "[a", Value::List{1});
  file.set("a\nb", "key", 1);
  file.set("a b", engine::Value::Map{{"real", 1.0}, {"c=d", 1}});
  file.set("a b", "real", std::numeric_limits<double>::infinity());
  EXPECT_EQ(file.text(), kept) << log;
  EXPECT_NE(log.find("\"a=b\""), log.npos) << log;
  EXPECT_EQ(KeyFile::parse(kept)->text(), kept);
}

TEST_F(KeyFiles, NobodyLosesWhatAnotherWritesAtOnce) {
  std::vector<std::jthread> programs;
  for (int i = 0; i < 4; ++i) {
    programs.emplace_back([this] {
      for (int turn = 0; turn < 10; ++turn) {
        KeyFile::change(path, [](KeyFile& file) { file.set("a", "sum", file.get("a", "sum").integer() + 1); });
      }
    });
  }
  programs.clear();
  EXPECT_EQ(KeyFile::load(path).get("a", "sum"), 40) << log;
}

}  // namespace
}  // namespace engine
