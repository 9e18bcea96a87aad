#include "engine/key_file.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "engine/text.h"
#include "engine/user_file.h"

namespace engine {

tl::expected<KeyFile, std::string> KeyFile::load(const std::string& path) {
  std::error_code none;
  if (!std::filesystem::exists(path, none)) return KeyFile();
  std::ifstream file(path, std::ios::binary);
  const std::string text{std::istreambuf_iterator<char>(file), {}};
  tl::expected<KeyFile, std::string> read = file.bad() ? tl::unexpected<std::string>("it can't be read") : parse(text);
  if (read) return read;
  const std::string aside = path + ".broken";
  std::filesystem::rename(path, aside, none);
  return tl::unexpected(fmt::format("{}: {}. It lies as {} now, and a new one begins.", path, read.error(), aside));
}

tl::expected<KeyFile, std::string> KeyFile::parse(std::string_view text) {
  KeyFile file;
  std::string section;
  int number = 0;
  for (const std::string_view raw : split(text, '\n')) {
    ++number;
    const std::string_view line = trimmed(raw);
    if (line.empty() || line.front() == ';') continue;
    if (line.front() == '[' && line.back() == ']') {
      section = line.substr(1, line.size() - 2);
      continue;
    }
    const std::size_t equals = std::min(line.find('='), line.size() - 1);
    const auto value = parse_json(trimmed(line.substr(equals + 1)));
    if (!value) return tl::unexpected(fmt::format("line {} has no value", number));
    file.set(section, trimmed(line.substr(0, equals)), *value);
  }
  return file;
}

void KeyFile::set(std::string_view section, std::string_view key, Value value) {
  Value keys = _sections[section];
  keys.set(key, std::move(value));
  _sections.set(section, std::move(keys));
}

void KeyFile::remove(std::string_view section, std::string_view key) {
  Value::Map kept = _sections[section].map();
  std::erase_if(kept, [&](const Value::Entry& entry) { return entry.first == key; });
  _sections.set(section, std::move(kept));
}

std::string KeyFile::text() const {
  std::string text;
  for (const auto& [section, keys] : _sections.map()) {
    if (!text.empty()) text += '\n';
    text += fmt::format("[{}]\n", section);
    for (const auto& [key, value] : keys.map()) text += fmt::format("{}={}\n", key, to_json(value));
  }
  return text;
}

bool KeyFile::save(const std::string& path) const { return write_user_file(path, text()); }

std::string user_path(std::string_view file_name) {
  const auto set = [](const char* name) {
    const char* value = std::getenv(name);
    return std::filesystem::path(value ? value : "");
  };
  std::filesystem::path folder = set("XDG_DATA_HOME");
  if (folder.empty()) folder = set("HOME") / ".local/share";
  folder /= "kavenmoor";
  std::error_code none;
  std::filesystem::create_directories(folder, none);
  return (folder / file_name).string();
}

}  // namespace engine
