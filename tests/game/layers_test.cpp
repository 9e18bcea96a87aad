#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>

namespace kav {
namespace {

// Whoever reads a folder need not know those after it.
void expect_one_way(const std::vector<std::string>& lowest_first, const std::string& inside, int least_files) {
  const auto rank = [&](const std::string& folder) { return std::ranges::find(lowest_first, folder); };
  const std::regex include("#include \"game/(\\w+)/" + inside + "\\w+\\.h\"");
  int files = 0;
  for (const std::string& folder : lowest_first) {
    const std::string path = "game/" + folder + "/" + inside;
    if (!std::filesystem::exists(path)) continue;
    for (const auto& entry : std::filesystem::directory_iterator(path)) {
      std::ifstream file(entry.path());
      files += entry.is_regular_file();
      for (std::string line; std::getline(file, line);) {
        std::smatch match;
        if (std::regex_match(line, match, include)) {
          EXPECT_LE(rank(match[1]), rank(folder)) << entry.path() << ": " << line;
        }
      }
    }
  }
  EXPECT_GT(files, least_files);
}

TEST(Layers, IncludesGoOneWayOnly) {
  expect_one_way({"rules", "world", "naval", "loot", "bots", "match", "tutorial", "net", "account", "server", "online"},
                 "", 100);
  expect_one_way({"ui_kits", "presentation", "appearance", "world", "naval", "loot", "controls", "hud", "menus",
                  "tutorial", "stage"},
                 "show/", 100);
}

// The account service is a program of its own, and knows of the game what both say to each other.
TEST(Layers, TheServiceKnowsAccountsOnly) {
  const std::regex include("#include \"game/(?!account/).*");
  int files = 0;
  for (const auto& entry : std::filesystem::directory_iterator("service")) {
    std::ifstream file(entry.path());
    ++files;
    for (std::string line; std::getline(file, line);) {
      EXPECT_FALSE(std::regex_match(line, include)) << entry.path() << ": " << line;
    }
  }
  EXPECT_GT(files, 20);
}

// Two types of one name in one program work until the linker takes the destructor of one for the other.
TEST(Layers, EveryTypeHasANameOfItsOwn) {
  const std::regex space("namespace ([\\w:]+) \\{"), type("(?:struct|class) (\\w+)\\b[^;]*");
  std::map<std::string, std::string> headers;  // by type
  for (const std::string folder : {"engine", "game", "service"}) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
      if (entry.path().extension() != ".h") continue;
      std::ifstream file(entry.path());
      std::string inside;
      for (std::string line; std::getline(file, line);) {
        std::smatch match;
        if (std::regex_match(line, match, space)) inside = match[1];
        if (!std::regex_match(line, match, type)) continue;
        const auto [other, is_first] = headers.emplace(inside + "::" + match[1].str(), entry.path());
        EXPECT_TRUE(is_first) << other->first << " is in " << other->second << " and in " << entry.path();
      }
    }
  }
  EXPECT_GT(headers.size(), 300u);
}

}  // namespace
}  // namespace kav
