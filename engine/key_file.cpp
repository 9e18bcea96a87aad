#include "engine/key_file.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "engine/log.h"
#include "engine/text.h"

namespace engine {
namespace {

// While one stands, no other copy of the game reads or writes such files in that folder. Where a disk has no locks, the
// game goes on without.
class Turn {
 public:
  explicit Turn(const std::string& path) {
    const std::filesystem::path folder = std::filesystem::path(path).parent_path();
    _folder = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (_folder >= 0) ::flock(_folder, LOCK_EX);
  }
  ~Turn() {
    if (_folder >= 0) ::close(_folder);
  }
  Turn(const Turn&) = delete;

 private:
  int _folder;
};

std::string unused_name(const std::string& path) {
  std::string name = path + ".broken";
  for (int number = 2; std::filesystem::exists(name); ++number) name = fmt::format("{}.broken{}", path, number);
  return name;
}

tl::expected<KeyFile, std::string> read(const std::string& path) {
  const auto text = read_user_file(path);
  if (!text) return tl::unexpected(fmt::format("{} can't be read: {}.", path, text.error()));
  const auto file = KeyFile::parse(text->value_or(""));
  if (file) return file;
  std::error_code failed;
  const std::string aside = unused_name(path);
  std::filesystem::rename(path, aside, failed);
  if (failed)
    return tl::unexpected(fmt::format("{}: {}. It can't be set aside: {}.", path, file.error(), failed.message()));
  log_error("{}: {}. It lies as {} now, and a new one begins.", path, file.error(), aside);
  return KeyFile();
}

}  // namespace

KeyFile KeyFile::load(const std::string& path) {
  if (path.empty()) return {};
  const Turn turn(path);
  auto file = read(path);
  if (file) return *std::move(file);
  log_error("{}", file.error());
  return {};
}

bool KeyFile::change(const std::string& path, const std::function<void(KeyFile&)>& how, Readers readers) {
  const Turn turn(path);
  auto file = read(path);
  if (!file) {
    log_error("{} Nothing was saved in its place.", file.error());
    return false;
  }
  how(*file);
  return write_user_file(path, file->text(), readers);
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
    file.put(section, trimmed(line.substr(0, equals)), *value);
  }
  return file;
}

void KeyFile::set(std::string_view section, std::string_view key, Value value) {
  KeyFile alone;
  alone.put(section, key, value);
  if (const auto again = parse(alone.text()); !again || again->_sections != alone._sections) {
    log_error("No such file can hold the key \"{}\" in [{}] with the value {}.", key, section, to_json(value));
    return;
  }
  put(section, key, std::move(value));
}

void KeyFile::set(std::string_view section, const Value& keys) {
  for (const auto& [key, value] : keys.map()) set(section, key, value);
}

void KeyFile::put(std::string_view section, std::string_view key, Value value) {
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

std::string user_path(std::string_view file_name) {
  const auto set = [](const char* name) {
    const char* value = std::getenv(name);
    return std::filesystem::path(value && *value == '/' ? value : "");
  };
  std::filesystem::path home = set("HOME");
  if (const passwd* user = home.empty() ? ::getpwuid(::getuid()) : nullptr) home = user->pw_dir;
  std::filesystem::path folder = set("XDG_DATA_HOME");
  if (folder.empty() && home.is_absolute()) folder = home / ".local/share";
  if (folder.empty()) {
    log_error_once("no home", "There is no home folder: settings and progress aren't kept.");
    return "";
  }
  folder /= "kavenmoor";
  std::error_code none;
  std::filesystem::create_directories(folder, none);
  return (folder / file_name).string();
}

}  // namespace engine
