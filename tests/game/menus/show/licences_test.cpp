#include <filesystem>
#include <fstream>
#include <regex>
#include <set>

#include <gtest/gtest.h>

#include "engine/show/font_files.h"

namespace kav {
namespace {

// Packages by the headers that they bring. The system's own, which no game brings along, have none.
const std::map<std::string, std::string> PACKAGES{{"SDL.h", "libsdl2-dev"},
                                                  {"enet", "libenet-dev"},
                                                  {"epoxy", "libepoxy-dev"},
                                                  {"fmt", "libfmt-dev"},
                                                  {"ft2build.h", "libfreetype-dev"},
                                                  {"glm", "libglm-dev"},
                                                  {"hb.h", "libharfbuzz-dev"},
                                                  {"nlohmann", "nlohmann-json3-dev"},
                                                  {"openssl", "libssl-dev"},
                                                  {"sndfile.h", "libsndfile1-dev"},
                                                  {"stb", "libstb-dev"},
                                                  {"tl", "libexpected-dev"},
                                                  {"unicode", "libicu-dev"},
                                                  {"arpa", ""},
                                                  {"fcntl.h", ""},
                                                  {"ifaddrs.h", ""},
                                                  {"netdb.h", ""},
                                                  {"netinet", ""},
                                                  {"poll.h", ""},
                                                  {"pwd.h", ""},
                                                  {"sys", ""},
                                                  {"unistd.h", ""}};

TEST(Licences, ListWhatTheGameContainsAndNothingElse) {
  std::set<std::string> contained;
  for (const auto typeface :
       {engine::Typeface::SLAB, engine::Typeface::POSTER, engine::Typeface::NARROW, engine::Typeface::ROUND}) {
    contained.insert(engine::font_file(typeface).package);
  }
  for (const engine::FontFile& font : engine::fallback_files()) contained.insert(font.package);
  const std::regex include("#include <(\\w+(\\.h|/)).*");  // the standard's have neither
  for (const std::string folder : {"engine", "game"}) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
      std::ifstream file(entry.path());
      std::smatch match;
      for (std::string line; std::getline(file, line);) {
        if (!std::regex_match(line, match, include)) continue;
        const std::string header = match[1];
        const auto known = PACKAGES.find(header.back() == '/' ? header.substr(0, header.size() - 1) : header);
        ASSERT_NE(known, PACKAGES.end()) << "Whose is " << line << " in " << entry.path() << "?";
        if (!known->second.empty()) contained.insert(known->second);
      }
    }
  }

  std::set<std::string> listed;
  std::ifstream file("kav/licences.txt");
  const std::regex heading(".+ \\(([a-z0-9-]+)\\)");
  std::string before;
  for (std::string line; std::getline(file, line); before = line) {
    std::smatch match;
    if (line.starts_with("© ") && std::regex_match(before, match, heading)) listed.insert(match[1]);
  }
  EXPECT_EQ(listed, contained);

  std::stringstream setup;
  setup << std::ifstream("tools/setup.sh").rdbuf();
  for (const std::string& package : contained) {
    EXPECT_NE(setup.str().find(package), std::string::npos) << package << " isn't installed on a fresh machine";
  }
}

}  // namespace
}  // namespace kav
