/*
 * Reads data files below one root folder. The constructor fixes that root, and exists(), read()
 * and list() pass their path through resolve(), which yields a real path only for what exists
 * inside it. read_json() builds on read() and parse_json() and puts the path before the error.
 */
#include "engine/files.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace engine {
namespace {

namespace fs = std::filesystem;

constexpr int FOLDERS_UP = 3;  // a build folder lies two below the data

fs::path find_root() {
  if (const char* set = std::getenv("KAV_DATA"); set && *set) return set;
  std::error_code none;
  const fs::path program_folder = fs::read_symlink("/proc/self/exe", none).parent_path();
  fs::path folder = program_folder;
  // Looks in up to four folders, the program's own first: for /a/build/x/game these are
  // /a/build/x, /a/build, /a and /.
  for (int up = 0; up <= FOLDERS_UP; ++up, folder = folder.parent_path()) {
    if (fs::is_directory(folder / "kav", none)) return folder;
  }
  return program_folder;
}

// Whether a path without inner ".." stays below the folder that it is relative to.
bool stays_below(const fs::path& path) { return !path.empty() && path.is_relative() && *path.begin() != ".."; }

}  // namespace

Files::Files() : Files(find_root()) {}

Files::Files(std::string root) : _root(std::move(root)) {
  std::error_code missing;
  // resolve() compares real paths with the root by name, so links in the root itself must be
  // followed here, or its files would seem to lie outside.
  if (fs::path real = fs::canonical(_root, missing); !missing) _root = real.string();
}

std::optional<std::string> Files::resolve(std::string_view path) const {
  // Judges the name before the disk is asked: "kav/../../x" becomes "../x" and is refused.
  const fs::path below = fs::path(path).lexically_normal();
  if (!stays_below(below)) return std::nullopt;
  std::error_code missing;
  fs::path real = fs::canonical(_root / below, missing);  // follows links, which may lead anywhere
  if (missing || !stays_below(real.lexically_relative(_root))) return std::nullopt;
  return real.string();
}

bool Files::exists(std::string_view path) const { return resolve(path).has_value(); }

std::optional<std::string> Files::read(std::string_view path) const {
  const auto file = resolve(path);
  if (!file) return std::nullopt;
  std::error_code no_file;
  const std::uintmax_t size = fs::file_size(*file, no_file);
  if (no_file) return std::nullopt;  // a folder, say
  std::string bytes(size, '\0');
  std::ifstream stream(*file, std::ios::binary);
  // Fewer bytes than the size asked for give nullopt; an empty file gives an empty string.
  if (!stream.read(bytes.data(), static_cast<std::streamsize>(bytes.size()))) return std::nullopt;
  return bytes;
}

std::vector<std::string> Files::list(std::string_view folder) const {
  std::vector<std::string> names;
  const auto path = resolve(folder);
  if (!path) return names;
  std::error_code error;
  // An error ends the loop without an exception, and the names found so far are kept.
  for (fs::directory_iterator entry(*path, error), end; !error && entry != end; entry.increment(error)) {
    names.push_back(entry->path().filename().string());
  }
  std::ranges::sort(names);
  return names;
}

tl::expected<Value, std::string> Files::read_json(std::string_view path) const {
  const auto text = read(path);
  if (!text) return tl::unexpected(fmt::format("{}: no such file", path));
  return parse_json(*text).map_error(
      [&](const JsonError& error) { return fmt::format("{}: {} (byte {})", path, error.what, error.at); });
}

}  // namespace engine
