#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>

namespace kav {
namespace {

// Whoever reads a folder of the simulation need not know those after it.
TEST(Layers, IncludesGoOneWayOnly) {
  const std::vector<std::string> lowest_first{"rules", "world", "naval", "loot", "bots", "match", "net", "server"};
  const auto rank = [&](const std::string& folder) { return std::ranges::find(lowest_first, folder); };
  const std::regex include("#include \"game/(\\w+)/.*");
  int files = 0;
  for (const std::string& folder : lowest_first) {
    if (!std::filesystem::exists("game/" + folder)) continue;
    for (const auto& entry : std::filesystem::directory_iterator("game/" + folder)) {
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
  EXPECT_GT(files, 100);
}

}  // namespace
}  // namespace kav
