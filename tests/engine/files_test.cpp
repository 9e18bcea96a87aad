#include "engine/files.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace engine {
namespace {

namespace fs = std::filesystem;

// A folder with a root in it and something beside the root that must stay out of reach.
struct FilesTest : testing::Test {
  FilesTest() {
    fs::create_directories(folder / "root/kav/models");
    fs::create_directories(folder / "root-secret");
    write("root/kav/b.json", R"({"size": 3})");
    write("root/kav/a.bin", std::string("\0\r\n\xFF", 4));
    write("root/kav/broken.json", "{");
    write("root-secret/key", "secret");
  }
  ~FilesTest() override { fs::remove_all(folder); }

  void write(const char* path, const std::string& bytes) { std::ofstream(folder / path, std::ios::binary) << bytes; }

  const fs::path folder = fs::temp_directory_path() / fmt::format("kav_files_test_{}", getpid());
  const Files files{folder / "root"};
};

TEST_F(FilesTest, ReadsAndListsWhatIsThere) {
  EXPECT_EQ(files.read("kav/a.bin"), std::string("\0\r\n\xFF", 4));
  EXPECT_EQ(files.read("kav/models/../b.json"), files.read("kav/b.json"));
  EXPECT_EQ(files.list("kav"), (std::vector<std::string>{"a.bin", "b.json", "broken.json", "models"}));
  EXPECT_TRUE(files.exists("kav/models"));

  EXPECT_FALSE(files.exists("kav/c"));
  EXPECT_FALSE(files.read("kav/models"));
  EXPECT_TRUE(files.list("kav/a.bin").empty());
}

TEST_F(FilesTest, JsonErrorsNameTheFile) {
  EXPECT_EQ(files.read_json("kav/b.json").value()["size"].integer(), 3);
  EXPECT_EQ(files.read_json("kav/c.json").error(), "kav/c.json: no such file");
  EXPECT_TRUE(files.read_json("kav/broken.json").error().starts_with("kav/broken.json: "));
}

TEST_F(FilesTest, NothingLeadsOutOfTheRoot) {
  fs::create_symlink(folder / "root-secret", folder / "root/kav/out");
  fs::create_symlink("b.json", folder / "root/kav/in");
  EXPECT_TRUE(files.exists("kav/in"));
  for (const std::string& path : {std::string("../root-secret/key"), std::string("kav/../../root-secret/key"),
                                  std::string("../root/kav/b.json"), (folder / "root-secret/key").string(),
                                  (folder / "root/kav/b.json").string(), std::string("kav/out/key"), std::string()}) {
    EXPECT_FALSE(files.exists(path)) << path;
    EXPECT_FALSE(files.read(path)) << path;
  }
  EXPECT_TRUE(files.list("..").empty());
  EXPECT_TRUE(files.list("kav/out").empty());
}

TEST_F(FilesTest, TheRootCanBeGivenByTheEnvironment) {
  setenv("KAV_DATA", (folder / "root").c_str(), 1);
  EXPECT_TRUE(Files().exists("kav/b.json"));
  unsetenv("KAV_DATA");
}

}  // namespace
}  // namespace engine
