// The player's small files: sections of keys with values, one to a line.
//
//   [settings]
//   master=0.9
//   quality_mode="auto"
//
// A value is text in quotes, a number, true or false. Keys that a reader doesn't know stay in the file.
#pragma once

#include <string>
#include <string_view>
#include <tl/expected.hpp>

#include "engine/value.h"

namespace engine {

class KeyFile {
 public:
  // A file that isn't there is an empty one. The error is a sentence for the log: what can't be read as such a file has
  // been set aside under another name, so that nothing is lost when it is written anew.
  static tl::expected<KeyFile, std::string> load(const std::string& path);
  static tl::expected<KeyFile, std::string> parse(std::string_view text);

  const Value& get(std::string_view section, std::string_view key) const { return _sections[section][key]; }
  const Value& section(std::string_view name) const { return _sections[name]; }  // a map, or none
  void set(std::string_view section, std::string_view key, Value value);
  void remove(std::string_view section, std::string_view key);

  std::string text() const;
  bool save(const std::string& path) const;  // false when it didn't work; the log has the reason

 private:
  Value _sections;  // a map of maps
};

// Where a file of the player's lies: in the folder that his system keeps for this game, which is made if need be.
std::string user_path(std::string_view file_name);

}  // namespace engine
